import { encodeText } from "./codewords";
import { drawPatterns } from "./drawPatterns";

/** The squares of a symbol, row after row. */
interface QrModules {
  size: number;
  isDark: boolean[];
}

export function buildQrModules(text: string): QrModules {
  const { version, codewords } = encodeText(text);
  const size = 4 * version.version + 17;
  const isDark: boolean[] = new Array(size * size);
  drawPatterns(
    (column, row, dark) => {
      isDark[row * size + column] = dark;
    },
    size,
    version,
  );

  const bits = codewords.flatMap((codeword) => [7, 6, 5, 4, 3, 2, 1, 0].map((bit) => ((codeword >> bit) & 1) === 1));
  let used = 0;
  for (const [column, row] of listDataPath(size)) {
    if (isDark[row * size + column] !== undefined) continue;
    const isInverted = (column + row) % 2 === 0;
    isDark[row * size + column] = (bits[used++] ?? false) !== isInverted;
  }
  return { size, isDark };
}

/**
 * The order in which data fills the squares: in lanes two squares wide, from the right, upwards and downwards in turn,
 * around the patterns.
 */
function* listDataPath(size: number): Generator<[column: number, row: number]> {
  let isUpwards = true;
  for (let lane = size - 1; lane > 0; lane -= 2) {
    if (lane === 6) lane--;
    for (let step = 0; step < size; step++) {
      const row = isUpwards ? size - 1 - step : step;
      yield [lane, row];
      yield [lane - 1, row];
    }
    isUpwards = !isUpwards;
  }
}
