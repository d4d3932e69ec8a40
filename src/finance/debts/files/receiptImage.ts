/*
 * Draws the receipt of one payment or balance increase on a canvas and encodes it as a picture.
 * `buildDebtMovementReceiptImage` gets the words from `describeReceipt`, starts the drawing and
 * returns at once, with the picture as a promise. The drawing goes from the background and header
 * to the detail box, the rows and the closing lines, all in the same fixed coordinates, which one
 * scale on the pen fits to the real canvas.
 */
import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { formatMoney } from "../../../core/rules/money";
import { toValidDate } from "../../../core/rules/text";
import { drawBox, font, getPen, write } from "../../../ui/images/canvasPen";
import { encodeCanvas, type ImagePayload } from "../../../ui/images/imagePayload";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { cutText, describeReceipt, getReceiptFilename, type ReceiptSubject, type ReceiptTexts } from "./receiptTexts";

/**
 * The name and title are there at once, so they can be used while the picture is still being made.
 */
export interface DebtReceipt {
  /** Resolves when the picture is drawn. */
  image: Promise<ImagePayload>;
  filename: string;
  kind: ReceiptSubject["kind"];
  title: string;
}

/**
 * Units of the drawing, not the final pixels: every position below is given in them, before
 * scaling.
 */
const [WIDTH, HEIGHT] = [900, 1160];
/** The left and right edge of all text, in pixels. */
const [LEFT, RIGHT] = [104, 796];
/**
 * The boxes reach from 68 to 832, which leaves 36 on each side of the text.
 */
const BOX = { left: 68, width: 764 };
/**
 * Seven rows fit: the last is written at 520 + 6 * 72 = 952. An eighth would have a box from 982
 * to 1042 and run into the closing lines.
 */
const [FIRST_ROW, ROW_HEIGHT] = [520, 72];

/**
 * Keyed by the kind of receipt, so a new kind needs its colours here.
 */
const DETAIL_COLORS = {
  payment: { fill: "#ecfdf5", outline: "#bbf7d0", heading: "#047857" },
  balance_adjustment: { fill: "#fffbeb", outline: "#fde68a", heading: "#b45309" },
};

/** Draws the receipt of a payment or an increase, to be sent to the other party. */
export function buildDebtMovementReceiptImage(record: FinanceDebtRecord, subject: ReceiptSubject): DebtReceipt {
  const texts = describeReceipt(record, subject);
  // Being async, `drawReceipt` turns an error while drawing into a rejection of `image` instead of
  // throwing here.
  const image = drawReceipt(record, subject, texts);
  return { image, filename: getReceiptFilename(subject), kind: subject.kind, title: texts.title };
}

async function drawReceipt(
  record: FinanceDebtRecord,
  subject: ReceiptSubject,
  texts: ReceiptTexts,
): Promise<ImagePayload> {
  const canvas = document.createElement("canvas");
  // Phones have slower processors and less memory.
  const scale = isQuorviNativeAndroid() ? 0.82 : 0.9;
  // Gives 810 by 1044 pixels, or 738 by 951 on a phone.
  canvas.width = Math.round(WIDTH * scale);
  canvas.height = Math.round(HEIGHT * scale);
  const pen = getPen(canvas);
  // Comes after the size is set, because resizing a canvas resets its pen, including the scale.
  pen.scale(scale, scale);
  drawHeader(pen, record, subject, texts.title);
  drawDetail(pen, subject.kind, texts.detail);
  for (const [position, row] of texts.rows.entries()) drawRow(pen, row, FIRST_ROW + position * ROW_HEIGHT);
  write(pen, "Creado con Quorvi", { x: LEFT, y: 1046, style: font(900, 25), color: "#0f172a" });
  write(pen, "Recibo generado automaticamente", { x: LEFT, y: 1076, style: font(700, 19), color: "#94a3b8" });
  return encodeCanvas(canvas, "payment-summary");
}

function drawHeader(
  pen: CanvasRenderingContext2D,
  record: FinanceDebtRecord,
  { movement }: ReceiptSubject,
  title: string,
): void {
  // Covers the whole picture, so it has to come before everything else. Without it the corners
  // outside the rounded card would be transparent.
  pen.fillStyle = "#ffffff";
  pen.fillRect(0, 0, WIDTH, HEIGHT);
  drawBox(pen, { left: 36, top: 36, width: 828, height: 1088, radius: 34, fill: "#f8fafc", outline: "#e2e8f0" });
  const header = { ...BOX, top: 68, height: 248, radius: 28 };
  drawBox(pen, { ...header, fill: "#ffffff", outline: "#e5e7eb", outlineWidth: 1.5 });
  const width = RIGHT - LEFT;
  write(pen, title, { x: LEFT, y: 124, style: font(900, 34), color: "#0f172a" });
  write(pen, formatMoney(movement.amount), { x: LEFT, y: 214, style: font(900, 66), color: "#111827", width });
  const name = cutText(record.name || "Registro Quorvi");
  write(pen, name, { x: LEFT, y: 270, style: font(800, 27), color: "#334155", width });
  // Prefers the moment of applying, then the plain date, then now. An empty string counts as
  // missing.
  const moment = toValidDate(movement.appliedAt || movement.date || new Date()).toLocaleString("es-CO");
  write(pen, moment, { x: LEFT, y: 302, style: font(700, 22), color: "#64748b" });
}

function drawDetail(
  pen: CanvasRenderingContext2D,
  kind: ReceiptSubject["kind"],
  { heading, line }: ReceiptTexts["detail"],
): void {
  const colors = DETAIL_COLORS[kind];
  const { fill, outline } = colors;
  drawBox(pen, { ...BOX, top: 340, height: 104, radius: 24, fill, outline, outlineWidth: 1.5 });
  write(pen, heading, { x: LEFT, y: 381, style: font(900, 21), color: colors.heading });
  write(pen, line, { x: LEFT, y: 417, style: font(900, 29), color: "#0f172a", width: RIGHT - LEFT });
}

function drawRow(pen: CanvasRenderingContext2D, [label, value]: ReceiptTexts["rows"][number], y: number): void {
  // Balances stand out by their label alone: a label that no longer starts with "Saldo" loses the
  // tint.
  const colors = label.startsWith("Saldo")
    ? { fill: "#eef2ff", outline: "#c7d2fe" }
    : { fill: "#ffffff", outline: "#e5e7eb" };
  // The box reaches from 42 above the text's line to 18 below it. At a row distance of 72, its
  // height of 60 leaves a gap of 12.
  drawBox(pen, { ...BOX, ...colors, top: y - 42, height: 60, radius: 16, outlineWidth: 1.2 });
  write(pen, label, { x: LEFT, y, style: font(800, 22), color: "#64748b" });
  write(pen, value, { x: RIGHT, y, style: font(900, 27), color: "#111827", align: "right" });
}
