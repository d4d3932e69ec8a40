/**
 * Returns the first value that was really set. Older records have a setting under several names, with an empty text, 0
 * or false where it was never set. An empty list does count, because the store has removed everything from it.
 */
export function firstSet(...values: unknown[]): unknown {
  return values.find(Boolean);
}

/** Removes the fields without a value from a block for a published file. False and 0 are values. */
export function compactRecord<Block extends object>(block: Block): Block {
  const filled = Object.entries(block).filter(
    ([, value]) =>
      value !== undefined && value !== null && value !== "" && !(Array.isArray(value) && value.length === 0),
  );
  return Object.fromEntries(filled) as Block;
}

/** Returns only the fields that buyers may read. */
export function pickFields<Block extends object>(block: Block, names: readonly string[]): Partial<Block> {
  return Object.fromEntries(Object.entries(block).filter(([name]) => names.includes(name))) as Partial<Block>;
}
