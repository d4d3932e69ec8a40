/** A search is only about the letters a to z and the digits. */
const CHARACTER_COUNT = 36;
const PAIR_COUNT = CHARACTER_COUNT * CHARACTER_COUNT;
/** The bits of a number: so many texts share a block. */
const BLOCK_SIZE = 32;

/**
 * Says of 32 texts which pairs of characters stand side by side in them, and which characters occur: a number for each pair
 * and each character, with a bit for each text. Thousands of texts are ruled out by a few of these numbers, where reading
 * them would take a hundred times as long.
 */
export type PairBlock = Int32Array;

/** Notes texts one after another, each with its bit in a block. */
export function createPairNotes() {
  let block: PairBlock = new Int32Array();
  let count = 0;
  return (text: string): { block: PairBlock; bit: number } => {
    const place = count++ % BLOCK_SIZE;
    if (place === 0) block = new Int32Array(PAIR_COUNT + CHARACTER_COUNT);
    const bit = 1 << place;
    notePairs(block, bit, text);
    return { block, bit };
  };
}

/** Where a block says whether a text can hold this one: at its pairs, or at its only character. */
export function listPairKeys(text: string): number[] {
  const { block } = createPairNotes()(text);
  const keys = [...block.keys()].filter((key) => block[key] !== 0);
  const pairs = keys.filter((key) => key < PAIR_COUNT);
  return pairs.length > 0 ? pairs : keys;
}

function notePairs(block: PairBlock, bit: number, text: string): void {
  const note = (key: number) => {
    block[key] = (block[key] ?? 0) | bit;
  };
  let before = -1;
  for (let place = 0; place < text.length; place++) {
    const character = readCharacter(text.charCodeAt(place));
    if (character >= 0) note(PAIR_COUNT + character);
    if (character >= 0 && before >= 0) note(before * CHARACTER_COUNT + character);
    before = character;
  }
}

/** The character's number; below 0 for any other character. */
function readCharacter(code: number): number {
  if (code >= 97 && code <= 122) return code - 97;
  return code >= 48 && code <= 57 ? code - 48 + 26 : -1;
}
