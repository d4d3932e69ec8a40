import { getContrastTextColor } from "../../core/rules/colours";
import { drawBox, getPen, write } from "../../ui/images/canvasPen";
import { drawLogoFrame } from "../../ui/images/logoFrame";
import { fitLogoToGround, type PosterLogo } from "./posterLogo";
import type { CatalogQrSettings } from "./posterSettings";

export interface CatalogQrPoster {
  /** The picture of the QR code, including its light margin. */
  code: HTMLImageElement;
  /** The store's logo. Null if there is none, undefined while it is loading. */
  logo: PosterLogo | null | undefined;
  /** The name that is written below the code. */
  name: string;
  settings: CatalogQrSettings;
  restaurantMode: boolean;
}

/**
 * All measurements are pixels of the poster:
 *
 *   ┌─ 1,080 ─────────┐
 *   │  code, 800 wide │  with the logo in its centre
 *   │      Name       │
 *   │  phone, or none │
 *   │     credit      │
 *   └─────────────────┘
 */
export const POSTER_WIDTH = 1_080;
const MIDDLE = POSTER_WIDTH / 2;
const FRAME_INSET = 54;
const CODE = { left: 140, size: 800 };
const LOGO_BASE_SIZE = 216;
const BASELINES = { name: 1_010, phone: 1_070, credit: 1_056, creditBelowPhone: 1_110 };
const FAINT_LINE = "rgba(17, 24, 39, 0.10)";

export const getCatalogQrPosterHeight = (hasPhoneLine: boolean): number => (hasPhoneLine ? 1_278 : 1_224);

export function drawCatalogQrPoster(canvas: HTMLCanvasElement, poster: CatalogQrPoster): void {
  const { settings, code, name, restaurantMode } = poster;
  const { backgroundColor, qrColor, phoneEnabled, phoneText } = settings;
  const phone = phoneEnabled ? phoneText : "";
  canvas.width = POSTER_WIDTH;
  canvas.height = getCatalogQrPosterHeight(phone !== "");
  const pen = getPen(canvas);
  pen.fillStyle = backgroundColor;
  pen.fillRect(0, 0, canvas.width, canvas.height);
  drawBox(pen, {
    left: FRAME_INSET,
    top: FRAME_INSET,
    radius: 46,
    fill: backgroundColor,
    outline: FAINT_LINE,
    outlineWidth: 4,
    width: canvas.width - 2 * FRAME_INSET,
    height: canvas.height - 2 * FRAME_INSET,
  });
  pen.drawImage(code, CODE.left, CODE.left, CODE.size, CODE.size);
  drawMark(pen, qrColor);
  drawLogo(pen, poster);

  writeLine(pen, name, { baseline: BASELINES.name, width: 900, sizes: [76, 44], weight: 900, color: qrColor });
  writeLine(pen, phone, { baseline: BASELINES.phone, width: 860, sizes: [44, 34], weight: 800, color: qrColor });
  pen.globalAlpha = 0.48;
  writeLine(pen, `${restaurantMode ? "Restaurante creado" : "Tienda creada"} con Tecnología de Quorvi`, {
    baseline: phone ? BASELINES.creditBelowPhone : BASELINES.credit,
    width: 900,
    sizes: [23, 18],
    weight: 700,
    color: "#6b7280",
  });
  pen.globalAlpha = 1;
}

const font = (weight: number, size: number) => `${weight} ${size}px Inter, Arial, sans-serif`;

/** Writes the mark into the light margin below the code, aligned with the right edge of its squares. */
function drawMark(pen: CanvasRenderingContext2D, color: string): void {
  const squaresEnd = CODE.left + CODE.size * (1 - 4 / 49);
  pen.globalAlpha = 0.62;
  write(pen, "By Quorvi", { x: squaresEnd, y: 918, style: font(500, 24), color, align: "right" });
  pen.globalAlpha = 1;
}

function drawLogo(pen: CanvasRenderingContext2D, { logo, settings, name }: CatalogQrPoster): void {
  const { logoBackgroundEnabled, logoBackgroundColor, backgroundColor, logoSize, logoColor, logoTintEnabled } =
    settings;
  if (logoBackgroundEnabled) {
    const start = MIDDLE - LOGO_BASE_SIZE / 2;
    drawBox(pen, {
      left: start,
      top: start,
      width: LOGO_BASE_SIZE,
      height: LOGO_BASE_SIZE,
      radius: 46,
      fill: logoBackgroundColor,
      outline: FAINT_LINE,
      outlineWidth: 3,
      shadow: "rgba(15, 23, 42, 0.16)",
      shadowBlur: 24,
    });
  }
  const start = MIDDLE - logoSize / 2;
  if (logo) {
    const frame = document.createElement("canvas");
    const look = { background: "transparent", scale: 1, offsetX: 0, offsetY: 0 };
    const size = { width: logoSize, height: logoSize };
    const silhouette = logo.cutOut?.drawing ?? logo.whole;
    const ground = logoBackgroundEnabled ? logoBackgroundColor : backgroundColor;
    if (logoTintEnabled) drawLogoFrame(frame, silhouette, { ...look, tintColor: logoColor }, size);
    else drawLogoFrame(frame, fitLogoToGround(logo, ground), look, size);
    pen.drawImage(frame, start, start);
  } else if (logo === null) {
    const radius = Math.min(34, 0.2 * logoSize);
    drawBox(pen, { left: start, top: start, width: logoSize, height: logoSize, radius, fill: logoColor });
    const [initial = ""] = name;
    const style = font(900, Math.round(0.49 * logoSize));
    pen.textBaseline = "middle";
    const color = getContrastTextColor(logoColor);
    write(pen, initial.toUpperCase(), { x: MIDDLE, y: MIDDLE + 4, style, color, align: "center" });
    pen.textBaseline = "alphabetic";
  }
}

interface Line {
  baseline: number;
  width: number;
  /** The largest font size, and one that is already too small. */
  sizes: readonly [number, number];
  weight: number;
  color: string;
}

/**
 * Writes a line with the largest font size that fits. If none does, the text is compressed, so that nothing is cut off.
 */
function writeLine(pen: CanvasRenderingContext2D, text: string, { baseline, width, sizes, weight, color }: Line): void {
  let [size, tooSmall] = sizes;
  pen.font = font(weight, size);
  while (pen.measureText(text).width > width && size - 2 > tooSmall) {
    size -= 2;
    pen.font = font(weight, size);
  }
  write(pen, text, { x: MIDDLE, y: baseline, style: pen.font, color, width, align: "center" });
}
