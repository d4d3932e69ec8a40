/*
 * Draws one watermark layer, a text or a picture, onto a canvas. Both kinds first work out the
 * size of their box, then move the origin to its centre and rotate, so that what follows is drawn
 * around the point 0, 0. Sizes follow from the canvas's own sides, so a mark keeps its proportions
 * on small and large photos.
 */
import { loadFont, PHOTO_TEXT_LOOK, wrapPhotoText } from "../../../ui/images/photoText/drawProductPhotoText";
import { UNITS_PER_SIDE } from "../../../ui/images/photoText/layerPlacement";
import { getWatermarkFontFamily } from "../../../ui/images/photoText/watermarkFonts";
import type { LoadWatermarkLogo } from "./watermarkPictures";
import { getShadowColor, getWatermarkPosition } from "./watermarkPlacement";
import type { CatalogWatermarkLayer } from "./watermarkSettings";

/** Draws a layer without its opacity, which the caller applies to fill, outline and shadow together. */
export async function drawWatermarkLayer(
  pen: CanvasRenderingContext2D,
  layer: CatalogWatermarkLayer,
  loadLogo: LoadWatermarkLogo,
): Promise<void> {
  // The caller reuses its pen for the next layer, which must not inherit this one's origin,
  // rotation, clip or shadow.
  pen.save();
  if (layer.type === "image") drawWatermarkImageLayer(pen, layer, await loadLogo(layer.imageUrl));
  else await drawWatermarkTextLayer(pen, layer);
  pen.restore();
}

async function drawWatermarkTextLayer(pen: CanvasRenderingContext2D, layer: CatalogWatermarkLayer): Promise<void> {
  const { width, height } = pen.canvas;
  const unit = Math.min(width, height) / UNITS_PER_SIDE;
  const size = layer.textSize * unit;
  const font = `${layer.fontWeight} ${size}px ${getWatermarkFontFamily(layer.fontFamily)}`;
  // The font has to be there before the text is measured, or lines would be wrapped by another
  // font's widths.
  await loadFont(font, layer.text);
  Object.assign(pen, { font, letterSpacing: `${layer.letterSpacing * unit}px` });

  const maxWidth = width * PHOTO_TEXT_LOOK.widthShare;
  const measure = (text: string) => pen.measureText(text).width;
  const lines = wrapPhotoText(layer.text, maxWidth, measure);
  const lineHeight = size * PHOTO_TEXT_LOOK.lineHeight;
  const box = {
    width: Math.min(maxWidth, Math.max(1, ...lines.map(measure))),
    height: lineHeight * Math.max(1, lines.length),
  };
  moveTo(pen, layer, box);
  Object.assign(pen, { textAlign: "center", textBaseline: "middle", fillStyle: layer.color, lineJoin: "round" });
  if (layer.shadowEnabled) castShadow(pen, layer, Math.max(2, Math.round(2 * unit)));
  for (const [index, line] of lines.entries()) {
    // Centres the lines around the origin: two lines lie at -0.5 and 0.5 line heights, three at
    // -1, 0 and 1.
    const y = (index - (lines.length - 1) / 2) * lineHeight;
    if (layer.outlineEnabled && layer.outlineWidth > 0) {
      Object.assign(pen, { strokeStyle: layer.outlineColor, lineWidth: layer.outlineWidth * unit });
      // A stroke is centred on the letters' edges. The fill comes after it, so that the outline's
      // inner half doesn't make the letters thinner.
      pen.strokeText(line, 0, y);
    }
    pen.fillText(line, 0, y);
  }
}

/** The largest share of the photo's height that a picture may take. A tall one would otherwise cover all of it. */
const HIGHEST_SHARE = 0.7;

function drawWatermarkImageLayer(pen: CanvasRenderingContext2D, layer: CatalogWatermarkLayer, logo: ImageBitmap): void {
  const { width, height } = pen.canvas;
  const ratio = logo.height / logo.width;
  const box = { width: Math.max(1, (width * layer.imageSizePercent) / 100), height: 0 };
  box.height = box.width * ratio;
  // On a photo of 1000 by 1000, a logo twice as high as wide at 50 percent would be 500 by 1000,
  // so it becomes 350 by 700.
  if (box.height > height * HIGHEST_SHARE) {
    box.height = height * HIGHEST_SHARE;
    box.width = box.height / Math.max(0.1, ratio);
  }
  moveTo(pen, layer, box);
  const place = [-box.width / 2, -box.height / 2, box.width, box.height] as const;
  if (layer.shadowEnabled) castShadow(pen, layer, Math.min(width, height) * 0.005);
  if (layer.imageCornerRadiusPercent > 0) {
    pen.beginPath();
    pen.roundRect(...place, (Math.min(box.width, box.height) * layer.imageCornerRadiusPercent) / 100);
    pen.clip();
  }
  pen.drawImage(logo, ...place);
}

/** Moves the pen's origin to the centre of the layer's box, and rotates it. */
function moveTo(
  pen: CanvasRenderingContext2D,
  layer: CatalogWatermarkLayer,
  box: { width: number; height: number },
): void {
  const { x, y } = getWatermarkPosition(layer, pen.canvas, box);
  pen.translate(x, y);
  pen.rotate((layer.rotation * Math.PI) / 180);
}

/**
 * A canvas doesn't apply the pen's rotation or scale to shadows, so the shadow falls towards the
 * photo's bottom even if the layer is rotated.
 */
function castShadow(pen: CanvasRenderingContext2D, layer: CatalogWatermarkLayer, offset: number): void {
  pen.shadowColor = getShadowColor(layer);
  pen.shadowBlur = (layer.shadowBlur * Math.min(pen.canvas.width, pen.canvas.height)) / UNITS_PER_SIDE;
  pen.shadowOffsetY = offset;
}
