/*
 * Collects PDF drawing commands as text, one string for each page. `createPdfPen` keeps the
 * current page's lines and a cursor that falls from the top; `drawRow` makes room by itself, while
 * callers of `write` and `drawBox` give positions and call `makeRoom` and `moveDown` themselves.
 * `finish` comes last and returns the pages.
 */
import { escapePdfText } from "./pdfText";

interface Writing {
  x: number;
  y: number;
  size?: number;
  font?: "F1" | "F2";
  /** Six hexadecimal digits. */
  color?: string;
}

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
  color?: string;
}

interface Row extends Omit<Writing, "x" | "y"> {
  height?: number;
  background?: string;
}

/**
 * Positions count from the bottom of the page, so TOP is the larger number.
 */
const [TOP, BOTTOM] = [750, 42];
export const [LEFT, WIDTH] = [42, 528];
const PADDING = 10;
const USUAL_COLUMN = 80;

export type PdfPen = ReturnType<typeof createPdfPen>;

/** Draws from top to bottom, and begins a new page when something no longer fits. */
export function createPdfPen() {
  const pages: string[] = [];
  let lines: string[] = [];
  let cursor = TOP;

  // The colour is set before each text, since a PDF's fill colour lasts until it is changed.
  const write = (text: string, { x, y, size = 10, font = "F1", color = "0f172a" }: Writing) =>
    lines.push(toFill(color), `BT /${font} ${size} Tf ${x} ${y} Td (${escapePdfText(text)}) Tj ET`);
  const drawBox = ({ x, y, width, height, color = "f8fafc" }: Box) =>
    lines.push(toFill(color), `${x} ${y} ${width} ${height} re f`);
  function endPage(): void {
    pages.push(lines.join("\n"));
    lines = [];
    cursor = TOP;
  }
  function makeRoom(height: number): void {
    // A height that ends exactly on BOTTOM still fits: with the cursor at 72, a row of 30 stays on
    // the page.
    if (cursor - height < BOTTOM) endPage();
  }

  return {
    /** The height at which the next thing is drawn. PDF counts from the bottom of the page. */
    get cursor() {
      return cursor;
    },
    moveDown(height: number) {
      cursor -= height;
    },
    write,
    drawBox,
    makeRoom,
    drawRow(cells: readonly string[], widths: readonly number[], row: Row = {}) {
      const { height = 30, background = "f8fafc", size = 9, ...look } = row;
      makeRoom(height);
      // With the cursor at 700 and a height of 30, the box runs from 676 to 706 and the text sits
      // at 687. The cursor then drops to 664, so the next box ends at 670, leaving a gap of 6.
      drawBox({ x: LEFT, y: cursor - height + 6, width: WIDTH, height, color: background });
      let x = LEFT + PADDING;
      for (const [position, cell] of cells.entries()) {
        write(cell, { x, y: cursor - 13, size, ...look });
        x += widths[position] ?? USUAL_COLUMN;
      }
      cursor -= height + 6;
    },
    finish(): readonly string[] {
      // Closes the page in progress, even an empty one. A second call would add another page.
      endPage();
      return pages;
    },
  };
}

function toFill(color: string): string {
  // "0f172a" becomes "0.059 0.090 0.165 rg": each pair of digits is divided by 255.
  const parts = [0, 2, 4].map((start) => (Number.parseInt(color.slice(start, start + 2), 16) / 255).toFixed(3));
  return `${parts.join(" ")} rg`;
}
