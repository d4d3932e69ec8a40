const SIGNATURE = "%PDF-";
/**
 * How far from the start the signature may stand. Some programs write a few lines before it, and every reader looks
 * that far.
 */
const SIGNATURE_REACH = 1_024;

/** Whether the content is a PDF, whatever the file is called: an expired link answers with a web page. */
export async function isPdfFile(file: Blob): Promise<boolean> {
  const start = new Uint8Array(await file.slice(0, SIGNATURE_REACH).arrayBuffer());
  return new TextDecoder("latin1").decode(start).includes(SIGNATURE);
}
