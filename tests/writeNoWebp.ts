/** Runs in a page: from then on its browser writes no WebP, as those of many phones. */
export function writeNoWebp(): void {
  const { toBlob } = HTMLCanvasElement.prototype;
  HTMLCanvasElement.prototype.toBlob = function (callback, type, quality) {
    toBlob.call(this, callback, type === "image/webp" ? "image/png" : type, quality);
  };
}
