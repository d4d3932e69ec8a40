/*
 * The browser's own digest is missing on pages that are opened over plain HTTP, as a shop's second screen is in its local
 * network. This one is for short texts: the browser's is quicker for files.
 */

const primes: number[] = [];
for (let candidate = 2; primes.length < 64; candidate++) {
  if (primes.every((prime) => candidate % prime > 0)) primes.push(candidate);
}

/** The standard takes its constants from the roots of the first primes: 32 bits of what stands behind the point. */
const takeFraction = (root: number) => ((root % 1) * 2 ** 32) | 0;
const INITIAL_STATE = primes.slice(0, 8).map((prime) => takeFraction(Math.sqrt(prime)));
const ROUND_CONSTANTS = primes.map((prime) => takeFraction(Math.cbrt(prime)));

const BLOCK_BYTES = 64;
const WORD_BYTES = 4;

/** The SHA-256 of the text in UTF-8, as 64 hexadecimal digits. */
export function digestSha256(text: string): string {
  const message = padMessage(new TextEncoder().encode(text));
  let state = INITIAL_STATE;
  for (let start = 0; start < message.byteLength; start += BLOCK_BYTES) {
    state = mixBlock(state, expandBlock(message, start));
  }
  return state.map((word) => (word >>> 0).toString(16).padStart(8, "0")).join("");
}

/** Fills the message up to whole blocks, with its length in bits at the end. */
function padMessage(bytes: Uint8Array): DataView {
  const padded = new Uint8Array(Math.ceil((bytes.length + 9) / BLOCK_BYTES) * BLOCK_BYTES);
  padded.set(bytes);
  padded[bytes.length] = 0x80;
  const message = new DataView(padded.buffer);
  message.setBigUint64(padded.length - 8, BigInt(bytes.length) * 8n);
  return message;
}

const rotate = (word: number, bits: number) => (word >>> bits) | (word << (32 - bits));

/** 64 words out of the block's 16. */
function expandBlock(message: DataView, start: number): DataView {
  const words = new DataView(new ArrayBuffer(ROUND_CONSTANTS.length * WORD_BYTES));
  const read = (place: number) => words.getInt32(place * WORD_BYTES);
  for (let place = 0; place < ROUND_CONSTANTS.length; place++) {
    const at = place * WORD_BYTES;
    if (place < 16) {
      words.setInt32(at, message.getInt32(start + at));
      continue;
    }
    const [early, late] = [read(place - 15), read(place - 2)];
    const mixedEarly = rotate(early, 7) ^ rotate(early, 18) ^ (early >>> 3);
    const mixedLate = rotate(late, 17) ^ rotate(late, 19) ^ (late >>> 10);
    words.setInt32(at, read(place - 16) + mixedEarly + read(place - 7) + mixedLate);
  }
  return words;
}

/** The letters are those of the standard. */
function mixBlock(state: readonly number[], words: DataView): number[] {
  let [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0] = state;
  for (const [round, constant] of ROUND_CONSTANTS.entries()) {
    const choice = (e & f) ^ (~e & g);
    const majority = (a & b) ^ (a & c) ^ (b & c);
    const first = h + (rotate(e, 6) ^ rotate(e, 11) ^ rotate(e, 25)) + choice + constant;
    const next = (first + words.getInt32(round * WORD_BYTES)) | 0;
    const second = (rotate(a, 2) ^ rotate(a, 13) ^ rotate(a, 22)) + majority;
    [h, g, f, e, d, c, b, a] = [g, f, e, (d + next) | 0, c, b, a, (next + second) | 0];
  }
  return [a, b, c, d, e, f, g, h].map((word, place) => (word + (state[place] ?? 0)) | 0);
}
