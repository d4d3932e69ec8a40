import { computeErrorCodewords } from "./errorCorrection";

/** A size of the symbol, as the standard divides it at the medium level of error correction. */
export interface QrVersion {
  version: number;
  maxBytes: number;
  dataCodewords: number;
  blocks: number;
  /** The number of error codewords in each block. */
  errorCodewords: number;
  /** Rows and columns on which the small squares have their centres. */
  alignmentCentres: number[];
}

/** Four sizes are enough for links and tickets, and each prints well. */
const VERSIONS: QrVersion[] = [
  { version: 6, maxBytes: 100, dataCodewords: 108, blocks: 4, errorCodewords: 16, alignmentCentres: [6, 34] },
  { version: 10, maxBytes: 213, dataCodewords: 216, blocks: 5, errorCodewords: 26, alignmentCentres: [6, 28, 50] },
  { version: 15, maxBytes: 412, dataCodewords: 415, blocks: 10, errorCodewords: 24, alignmentCentres: [6, 26, 48, 70] },
  { version: 20, maxBytes: 666, dataCodewords: 669, blocks: 16, errorCodewords: 26, alignmentCentres: [6, 34, 62, 90] },
];

const BYTE_MODE = "0100";
const TERMINATOR = "0000";
const PADDING = [236, 17];

/** The text with its error correction, in the order in which it is drawn. */
export function encodeText(text: string): { version: QrVersion; codewords: number[] } {
  const bytes = [...new TextEncoder().encode(text)];
  const version = VERSIONS.find(({ maxBytes }) => bytes.length <= maxBytes);
  if (!version) throw new Error("El QR es demasiado largo para este flujo.");

  const length = toBits(bytes.length, version.version < 10 ? 8 : 16);
  const bits = [BYTE_MODE, length, ...bytes.map((byte) => toBits(byte, 8)), TERMINATOR].join("");
  const data = (bits.match(/.{8}/g) ?? []).map((codeword) => Number.parseInt(codeword, 2));
  const padding = Array.from({ length: version.dataCodewords - data.length }, (_, index) => PADDING[index % 2] ?? 0);

  const blocks = splitIntoBlocks([...data, ...padding], version.blocks);
  const errorBlocks = blocks.map((block) => computeErrorCodewords(block, version.errorCodewords));
  return { version, codewords: [...interleave(blocks), ...interleave(errorBlocks)] };
}

function toBits(value: number, length: number): string {
  return value.toString(2).padStart(length, "0");
}

/** Splits the data into blocks of equal length. If that isn't possible, the last ones hold one more. */
function splitIntoBlocks(data: number[], count: number): number[][] {
  const shortLength = Math.floor(data.length / count);
  const shortBlocks = count - (data.length % count);
  let end = 0;
  return Array.from({ length: count }, (_, index) => {
    const start = end;
    end += index < shortBlocks ? shortLength : shortLength + 1;
    return data.slice(start, end);
  });
}

/** The first of every block, then the second: damage in one place is then shared among them. */
function interleave(blocks: number[][]): number[] {
  const longest = Math.max(...blocks.map((block) => block.length));
  return Array.from({ length: longest }, (_, index) => blocks.flatMap((block) => block.slice(index, index + 1))).flat();
}
