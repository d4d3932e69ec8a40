import type { PDFPage } from "pdf-lib";
import { clamp } from "../../core/rules/rounding";

/*
 * Computes where a carrier's page contains its label, and where the label goes on the printed page. All lengths are in
 * points, from the lower left corner of a page.
 */

interface Size {
  width: number;
  height: number;
}

interface Box extends Size {
  x: number;
  y: number;
}

interface CropBox {
  left: number;
  right: number;
  bottom: number;
  top: number;
}

export type QuarterTurns = 0 | 90 | 180 | 270;

const LETTER: Size = { width: 612, height: 792 };

/** Letter paper with space for four labels. */
export const guideBatchPageLayout = { ...LETTER, margin: 18, columns: 2, rows: 2, gap: 8 } as const;
export const LABELS_PER_PAGE = guideBatchPageLayout.columns * guideBatchPageLayout.rows;

/** The layout for guides with two pages. The upper parts of both are put below each other on one sheet. */
const tccSheetLayout = { margin: 18, gap: 10, firstPagePart: 0.5, secondPagePart: 0.52 };

/** Returns the space for a label on its page. Labels are placed from left to right and from top to bottom. */
export function getLabelSlot(index: number): Box {
  const { width, height, margin, columns, rows, gap } = guideBatchPageLayout;
  const slotWidth = Math.floor((width - 2 * margin - gap * (columns - 1)) / columns);
  const slotHeight = Math.floor((height - 2 * margin - gap * (rows - 1)) / rows);
  const [column, row] = [index % columns, Math.floor(index / columns)];
  return {
    x: margin + column * (slotWidth + gap),
    y: height - margin - (row + 1) * slotHeight - row * gap,
    width: slotWidth,
    height: slotHeight,
  };
}

/** The parts of a page that are read here. */
type SourcePage = Pick<PDFPage, "getSize" | "getCropBox" | "getRotation">;

export interface GuideCropPlan {
  /** The part of the page that readers display, in the page's own coordinates. */
  sourceCropBox: CropBox;
  /** The size that readers display, after the page's own rotation. */
  displayed: Size;
  /** The rotation that turns the stored page into the displayed one. */
  displayedPageRotation: QuarterTurns;
  /** The label's rectangle on the upright page. */
  labelCropBox: CropBox;
  /** The rotation with which a broad label fills an upright space. */
  labelRotation: QuarterTurns;
}

/** One side has to be this much longer for a rectangle to count as upright or broad. */
const CLEARLY_LONGER = 1.12;

export function planGuideLabelCrop(page: SourcePage): GuideCropPlan {
  const size = page.getSize();
  const { x, y, ...shown } = page.getCropBox();
  const width = toLength(shown.width) ?? toLength(size.width) ?? 1;
  const height = toLength(shown.height) ?? toLength(size.height) ?? 1;
  const pageRotation = toQuarterTurns(page.getRotation().angle);
  const displayed = turn({ width, height }, pageRotation);

  // A carrier's whole sheet has the label in its upper part. Any other page is the label itself.
  const isCarrierSheet =
    displayed.width * displayed.height >= 300_000 &&
    displayed.width >= 500 &&
    displayed.height >= 700 &&
    displayed.height > CLEARLY_LONGER * displayed.width;
  const labelCropBox = isCarrierSheet ? findSheetLabel(displayed) : cropTop(displayed, 1);
  const labelWidth = labelCropBox.right - labelCropBox.left;
  const labelHeight = labelCropBox.top - labelCropBox.bottom;
  return {
    sourceCropBox: { left: x, right: x + width, bottom: y, top: y + height },
    displayed,
    displayedPageRotation: toQuarterTurns(-pageRotation),
    labelCropBox,
    labelRotation: labelWidth > CLEARLY_LONGER * labelHeight ? 90 : 0,
  };
}

function findSheetLabel({ width, height }: Size): CropBox {
  const trim = Math.min(6, 0.008 * width);
  const labelHeight = clamp(0.62 * width, 0.34 * height, 0.54 * height);
  return { left: trim, right: width - trim, bottom: height - labelHeight, top: height };
}

/** Returns the upper part of a page. `part` is from 0 to 1. */
const cropTop = ({ width, height }: Size, part: number): CropBox => ({
  left: 0,
  right: width,
  bottom: height * (1 - part),
  top: height,
});

/** How one page is drawn on another. */
export interface GuidePlacement {
  /** The point around which the page is rotated. */
  x: number;
  y: number;
  xScale: number;
  yScale: number;
  rotationDegrees: QuarterTurns;
  /** The rectangle that the page then covers. */
  shown: Box;
}

/** Makes the page as large as its space allows, and centres it there. */
export function computeGuidePlacement(source: Size, rotation: QuarterTurns, slot: Box): GuidePlacement {
  const turned = turn(source, rotation);
  const scale = Math.min(slot.width / turned.width, slot.height / turned.height);
  const x = slot.x + (slot.width - turned.width * scale) / 2;
  const y = slot.y + (slot.height - turned.height * scale) / 2;
  return placeAt({ x, y }, source, scale, rotation);
}

/** `corner` is the lower left corner of the rectangle that the page covers. */
function placeAt(corner: { x: number; y: number }, source: Size, scale: number, rotation: QuarterTurns) {
  const [width, height] = [source.width * scale, source.height * scale];
  const origins = {
    0: [0, 0],
    90: [height, 0],
    180: [width, height],
    270: [0, width],
  } as const;
  const [right, up] = origins[rotation];
  const turned = turn({ width, height }, rotation);
  return {
    x: corner.x + right,
    y: corner.y + up,
    xScale: scale,
    yScale: scale,
    rotationDegrees: rotation,
    shown: { ...corner, ...turned },
  };
}

/** The part that is cut out of a page of a guide, and where it goes. */
interface SheetPart {
  cropBox: CropBox;
  placement: GuidePlacement;
}

/** Plans the sheet for a guide. A guide with a single page is shown completely. */
export function planTccGuideSheet(first: Size, second?: Size): SheetPart[] {
  const { margin, gap, firstPagePart, secondPagePart } = tccSheetLayout;
  const room = { width: LETTER.width - 2 * margin, height: LETTER.height - 2 * margin };
  if (!second) {
    const placement = computeGuidePlacement(first, 0, { x: margin, y: margin, ...room });
    return [{ cropBox: cropTop(first, 1), placement }];
  }
  const cropBoxes = [cropTop(first, firstPagePart), cropTop(second, secondPagePart)];
  const sizes = cropBoxes.map(({ right, bottom, top }) => ({ width: right, height: top - bottom }));
  const heights = sizes.map(({ width, height }) => (height * room.width) / width);
  const shrink = Math.min(1, (room.height - gap) / heights.reduce((sum, height) => sum + height, 0));

  let top = LETTER.height - margin;
  return cropBoxes.map((cropBox, index) => {
    const size = sizes[index] as Size;
    const scale = (room.width / size.width) * shrink;
    top -= size.height * scale;
    const corner = { x: (LETTER.width - size.width * scale) / 2, y: top };
    top -= gap;
    return { cropBox, placement: placeAt(corner, size, scale, 0) };
  });
}

const toLength = (value: number) => (Number.isFinite(value) && value > 0 ? value : undefined);

/** Returns the nearest of the four rotations for any angle. */
function toQuarterTurns(angle: number): QuarterTurns {
  const turns = (Math.round(angle / 90) * 90) % 360;
  return ((turns + 360) % 360) as QuarterTurns;
}

function turn({ width, height }: Size, rotation: QuarterTurns): Size {
  return rotation % 180 === 0 ? { width, height } : { width: height, height: width };
}
