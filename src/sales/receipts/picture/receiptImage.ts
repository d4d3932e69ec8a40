import { getPen } from "../../../ui/images/canvasPen";
import { encodeCanvas, type ImagePayload } from "../../../ui/images/imagePayload";
import type { ReceiptSection } from "../receipt";
import { renderReceiptSectionCanvas } from "./receiptCanvas";
import { loadReceiptLogo } from "./receiptLogo";

interface ReceiptPicture {
  sections: readonly ReceiptSection[];
  storeName: string;
  /** Where the store's logo may lie: an address, a record with several, or a list of them. */
  storeLogo: unknown;
  /** Names the picture in the codes of its errors. */
  label?: string;
}

const GAP = 28;

/** The receipt as one picture, its sections below each other. */
export async function renderReceiptImagePayload({
  sections,
  storeName,
  storeLogo,
  label = "receipt",
}: ReceiptPicture): Promise<ImagePayload> {
  const draw = (logo: HTMLImageElement | null) => {
    const store = { storeName: storeName || "Quorvi", logo };
    return encodeCanvas(stack(sections.map((section) => renderReceiptSectionCanvas(section, store))), label);
  };
  const logo = await loadReceiptLogo(storeLogo);
  try {
    return await draw(logo);
  } catch {
    // Draws again without the logo: some logos can be shown but not saved. If there was none, this is a second try,
    // since phones run short of memory at times.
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
