/** Draws sample photos as bitmaps, since buyers' pages don't accept SVG. */
export function drawPhotos(count: number, width = 900, height = 600): string[] {
  return Array.from({ length: count }, (_, place) => {
    const canvas = document.createElement("canvas");
    // The size comes before any drawing, because setting it clears a canvas and resets its pen.
    Object.assign(canvas, { width, height });
    const pen = canvas.getContext("2d");
    if (!pen) throw new Error("canvas-unavailable");
    // Hues are 50 degrees apart, 165, 215, 265 and so on, and CSS wraps those beyond 360.
    pen.fillStyle = `hsl(${165 + place * 50} 45% 42%)`;
    pen.fillRect(0, 0, width, height);
    pen.fillStyle = "#ffffff";
    pen.font = `bold ${height / 2}px sans-serif`;
    pen.textAlign = "center";
    pen.fillText(String(place + 1), width / 2, height * 0.68);
    return canvas.toDataURL("image/jpeg");
  });
}
