/** Compresses a text for its transfer to about a tenth. A browser that can't compress sends it as it is. */
export async function compressText(text: string): Promise<{ bytes: Uint8Array; encoding?: "gzip" }> {
  const { body } = new Response(text);
  if (!body || typeof CompressionStream === "undefined") return { bytes: new TextEncoder().encode(text) };
  const packed = new Response(body.pipeThrough(new CompressionStream("gzip")));
  return { bytes: new Uint8Array(await packed.arrayBuffer()), encoding: "gzip" };
}
