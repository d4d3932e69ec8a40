import { getPen } from "../../../ui/images/canvasPen";
import { encodeCanvas, type ImagePayload } from "../../../ui/images/imagePayload";
import type { ReceiptSection } from "../receipt";
import { renderReceiptSectionCanvas } from "./receiptCanvas";
import { loadReceiptLogo } from "./receiptLogo";

interface ReceiptPicture {
  sections: readonly ReceiptSection[];
  storeName: string;
  /** Where its logo may lie: an address, a record with several, or a list of them. */
  storeLogo: unknown;
  /** Names the picture in the codes of its failures. */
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
    // Some logos can be shown and not saved. Without one it is a second try: phones are short of memory at times.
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
