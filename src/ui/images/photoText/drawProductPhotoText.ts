import { withTimeout } from "../../../core/runtime/timeLimits";
import { UNITS_PER_SIDE } from "./layerPlacement";
import { normalizeProductPhotoText, type ProductPhotoText } from "./productPhotoText";
import { getWatermarkFontFamily } from "./watermarkFonts";

/** How the text is written, on the screen and into the photo alike. Lengths are in units, shares in those of the photo. */
export const PHOTO_TEXT_LOOK = {
  weight: 800,
  lineHeight: 1.12,
  widthShare: 0.78,
  shadowColor: "rgba(0,0,0,0.55)",
  shadowOffset: 1,
  shadowBlur: 3,
};

/** Writes the text into the picture's pixels, as large on it as it was shown. */
export async function drawProductPhotoText(canvas: HTMLCanvasElement, layer: ProductPhotoText): Promise<void> {
  if (!layer.text.trim()) return;
  const { text, fontFamily, color, textSize, rotation, offsetXPercent, offsetYPercent } =
    normalizeProductPhotoText(layer);
  const { width, height } = canvas;
  const unit = Math.min(width, height) / UNITS_PER_SIDE;
  const size = textSize * unit;
  const font = `${PHOTO_TEXT_LOOK.weight} ${size}px ${getWatermarkFontFamily(fontFamily)}`;
  await loadFont(font, text);

  const pen = canvas.getContext("2d");
  if (!pen) throw new Error("canvas-unavailable");
  pen.save();
  Object.assign(pen, { font, fillStyle: color, textAlign: "center", textBaseline: "middle" });
  pen.shadowColor = PHOTO_TEXT_LOOK.shadowColor;
  pen.shadowOffsetY = PHOTO_TEXT_LOOK.shadowOffset * unit;
  pen.shadowBlur = PHOTO_TEXT_LOOK.shadowBlur * unit;
  pen.translate((width * offsetXPercent) / 100, (height * offsetYPercent) / 100);
  pen.rotate((rotation * Math.PI) / 180);
  const lines = wrapPhotoText(text, width * PHOTO_TEXT_LOOK.widthShare, (part) => pen.measureText(part).width);
  for (const [index, line] of lines.entries()) {
    pen.fillText(line, 0, (index - (lines.length - 1) / 2) * size * PHOTO_TEXT_LOOK.lineHeight);
  }
  pen.restore();
}

const FONT_LIMIT_MS = 2_000;

/** Loads a font. If that fails, the text is written in the next one that the device has. */
export async function loadFont(font: string, text: string): Promise<void> {
  await withTimeout(Promise.resolve(document.fonts?.load(font, text)), FONT_LIMIT_MS).catch(() => {});
}

/** Breaks the text into lines as a page does: between words, and within words that are wider than a line. */
export function wrapPhotoText(text: string, maxWidth: number, measure: (text: string) => number): string[] {
  const lines: string[] = [];
  let line = "";
  for (const word of text.split(/\s+/).filter(Boolean)) {
    const joined = line ? `${line} ${word}` : word;
    if (measure(joined) <= maxWidth) {
      line = joined;
      continue;
    }
    if (line) lines.push(line);
    line = "";
    for (const character of word) {
      if (line && measure(line + character) > maxWidth) {
        lines.push(line);
        line = "";
      }
      line += character;
    }
  }
  return line ? [...lines, line] : lines;
}
