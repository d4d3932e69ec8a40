/** The same bytes in the forms that browsers and plugins want them. */
export function readBlobAsBase64(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    if (typeof FileReader === "undefined") return reject(new Error("blob_base64_unavailable"));
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).split(",").at(-1) ?? "");
    reader.onerror = () => reject(new Error("blob_base64_failed"));
    reader.readAsDataURL(blob);
  });
}

/** Nothing when there is no content. */
export function readBase64AsBlob(base64Content: string, mimeType: string): Blob | null {
  const base64 = base64Content.replace(/^\s*data:[^,]*;base64,/i, "").trim();
  if (!base64) return null;
  const characters = atob(base64);
  // A plain loop: photos have millions of bytes, and this is ten times quicker than a function for each.
  const bytes = new Uint8Array(characters.length);
  for (let index = 0; index < bytes.length; index++) bytes[index] = characters.charCodeAt(index);
  return new Blob([bytes], { type: mimeType });
}

export function isWebAddress(address: string): boolean {
  return /^https?:/i.test(address);
}

/** A copy that the browser still has is as good as a new one. */
export async function fetchFile(address: string): Promise<Blob> {
  const response = await fetch(address, { cache: "force-cache" });
  if (!response.ok) throw new Error("file_url_download_failed");
  const file = await response.blob();
  if (!file.size) throw new Error("file_url_download_empty");
  return file;
}
