/**
 * The first that says something. Older records have a setting under several names, and an empty text, 0 or false where it
 * was never set. An empty list was set: the store has taken everything out of it.
 */
export function firstSet(...values: unknown[]): unknown {
  return values.find(Boolean);
}

/** What has no value is left out of a published file; "no" and 0 are values. */
export function compactRecord<Block extends object>(block: Block): Block {
  const filled = Object.entries(block).filter(
    ([, value]) =>
      value !== undefined && value !== null && value !== "" && !(Array.isArray(value) && value.length === 0),
  );
  return Object.fromEntries(filled) as Block;
}

/** Those fields alone that buyers may read. */
export function pickFields<Block extends object>(block: Block, names: readonly string[]): Partial<Block> {
  return Object.fromEntries(Object.entries(block).filter(([name]) => names.includes(name))) as Partial<Block>;
}
