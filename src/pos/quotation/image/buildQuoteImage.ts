import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { withTimeout } from "../../../core/runtime/timeLimits";
import type { CartReceiptSection } from "../receiptSections";
import { drawQuoteSectionCanvas, getPen } from "./drawQuoteSectionCanvas";
import { loadQuoteLogoImage } from "./quoteLogo";

export interface QuotingStore {
  storeName: string;
  /** Where its logo may lie. */
  logoSources: readonly string[];
}

const GAP = 28;

/** The quotation as one PNG, its proposals below each other. */
export function buildQuoteImage(sections: readonly CartReceiptSection[], store: QuotingStore): Promise<Blob> {
  return withTimeout(drawQuote(sections, store), isQuorviNativeAndroid() ? 7_000 : 14_000, "quote-image-timeout");
}

async function drawQuote(sections: readonly CartReceiptSection[], { storeName, logoSources }: QuotingStore) {
  const draw = (logo: HTMLImageElement | null) =>
    encode(stack(sections.map((section) => drawQuoteSectionCanvas(section, { storeName, logo }))));
  const logo = await loadQuoteLogoImage(logoSources);
  try {
    return await draw(logo);
  } catch (error) {
    // Some logos can be shown and not saved.
    if (!logo) throw error;
    return draw(null);
  }
}

function stack(canvases: HTMLCanvasElement[]): HTMLCanvasElement {
  const [first, ...others] = canvases;
  if (first && !others.length) return first;
  const picture = document.createElement("canvas");
  picture.width = Math.max(...canvases.map(({ width }) => width));
  picture.height = canvases.reduce((sum, { height }) => sum + height + GAP, -GAP);
  const pen = getPen(picture);
  pen.fillStyle = "#ffffff";
  pen.fillRect(0, 0, picture.width, picture.height);
  let top = 0;
  for (const canvas of canvases) {
    pen.drawImage(canvas, 0, top);
    top += canvas.height + GAP;
  }
  return picture;
}

async function encode(canvas: HTMLCanvasElement): Promise<Blob> {
  const encoding = new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
  const picture = await withTimeout(encoding, isQuorviNativeAndroid() ? 4_500 : 9_000, "quote-blob-timeout");
  if (!picture?.size) throw new Error("quote-blob-empty");
  return picture;
}
