import type { QrVersion } from "./codewords";

type DrawModule = (column: number, row: number, isDark: boolean) => void;

/** Medium error correction and the chessboard mask, with their check bits. */
const FORMAT_BITS = 0b101_0100_0001_0010;
const VERSION_CHECK_POLYNOMIAL = 0b1_1111_0010_0101;

/**
 * Draws the parts by which a reader finds the symbol and learns how it was written. They are the same for every text.
 */
export function drawPatterns(draw: DrawModule, size: number, { version, alignmentCentres }: QrVersion): void {
  for (let index = 0; index < size; index++) {
    draw(index, 6, index % 2 === 0);
    draw(6, index, index % 2 === 0);
  }

  const drawFinder = (column: number, row: number) =>
    drawRings(column, row, 4, (x, y, ring) => {
      if (x >= 0 && x < size && y >= 0 && y < size) draw(x, y, ring !== 2 && ring !== 4);
    });
  drawFinder(3, 3);
  drawFinder(size - 4, 3);
  drawFinder(3, size - 4);

  for (const column of alignmentCentres) {
    for (const row of alignmentCentres) {
      const isOnFinder = Math.min(column, row) === 6 && [6, size - 7].includes(Math.max(column, row));
      if (!isOnFinder) drawRings(column, row, 2, (x, y, ring) => draw(x, y, ring !== 1));
    }
  }

  drawFormat(draw, size);
  if (version >= 7) drawVersion(draw, size, version);
}

/** Calls for every square around a centre, with its distance from it. */
function drawRings(
  column: number,
  row: number,
  radius: number,
  drawRing: (column: number, row: number, ring: number) => void,
): void {
  for (let y = -radius; y <= radius; y++) {
    for (let x = -radius; x <= radius; x++) {
      drawRing(column + x, row + y, Math.max(Math.abs(x), Math.abs(y)));
    }
  }
}

/** Twice: around the first finder, and shared between the two others. */
function drawFormat(draw: DrawModule, size: number): void {
  for (let bit = 0; bit < 15; bit++) {
    const isDark = hasBit(FORMAT_BITS, bit);
    const isFirstHalf = bit < 8;
    const distance = isFirstHalf ? bit : 14 - bit;
    // The line of alternating squares lies between.
    const place = distance < 6 ? distance : distance + 1;
    if (isFirstHalf) {
      draw(8, place, isDark);
      draw(size - 1 - bit, 8, isDark);
    } else {
      draw(place, 8, isDark);
      draw(8, size - 15 + bit, isDark);
    }
  }
  draw(8, size - 8, true);
}

/** Twice, beside the second and the third finder. */
function drawVersion(draw: DrawModule, size: number, version: number): void {
  let check = version;
  for (let step = 0; step < 12; step++) check = (check << 1) ^ (check & 0x800 ? VERSION_CHECK_POLYNOMIAL : 0);
  const bits = (version << 12) | check;
  for (let bit = 0; bit < 18; bit++) {
    const [across, along] = [size - 11 + (bit % 3), Math.floor(bit / 3)];
    draw(across, along, hasBit(bits, bit));
    draw(along, across, hasBit(bits, bit));
  }
}

function hasBit(bits: number, bit: number): boolean {
  return ((bits >> bit) & 1) === 1;
}
