/** Runs in a page, and keeps its browser from writing WebP, like those of many phones. */
export function writeNoWebp(): void {
  const { toBlob } = HTMLCanvasElement.prototype;
  HTMLCanvasElement.prototype.toBlob = function (callback, type, quality) {
    toBlob.call(this, callback, type === "image/webp" ? "image/png" : type, quality);
  };
}
