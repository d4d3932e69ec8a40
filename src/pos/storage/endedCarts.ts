import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";

/** A window that was left open has its old cart for as long. */
const MOST_KNOWN = 60;

const getKey = (scope: string) => `quorvi-pos-ended-carts-v1:${scope}`;

const readEndedCarts = (scope: string) => Object.entries(toFields(readStoredJson(getKey(scope))));

/**
 * Notes a cart that was charged, emptied or put aside here, so that no other window restores it. It stays if somebody
 * continues it there.
 */
export function noteEndedCart(scope: string, mark: string): void {
  const others = readEndedCarts(scope).filter(([known]) => known !== mark);
  const ended = [...others, [mark, new Date().toISOString()]].slice(-MOST_KNOWN);
  writeStored(getKey(scope), JSON.stringify(Object.fromEntries(ended)));
}

export function wasCartEndedSince(scope: string, mark: string, time: string): boolean {
  return readEndedCarts(scope).some(([known, endedAt]) => known === mark && toText(endedAt) > time);
}
