import { toText } from "../../core/rules/text";
import type { CartLine } from "../../sales/records/cartLine";
import { getMergeKey } from "../cart/cartLines";

/** What the kitchen has to know of a dish, and who gets it. */
export interface KitchenDetails {
  notes: string;
  /** Number or name of a seat; empty for the whole table. */
  seatLabel: string;
}

export const LONGEST_KITCHEN_NOTE = 240;
const KEY_MARK = "::kitchen:";

export const readKitchenDetails = ({ notes, seatLabel }: CartLine): KitchenDetails => ({
  notes: toText(notes),
  seatLabel: toText(seatLabel),
});

export const describeKitchenDetails = ({ seatLabel, note }: { seatLabel?: string; note?: string }): string =>
  [seatLabel && `Asiento ${seatLabel}`, note].filter(Boolean).join(" · ");

/** The line with these details. What is cooked and served otherwise is a line of its own. */
export function describeForKitchen(line: CartLine, { notes, seatLabel }: KitchenDetails): CartLine {
  const [plainKey = ""] = getMergeKey(line).split(KEY_MARK);
  const cartKey = notes || seatLabel ? `${plainKey}${KEY_MARK}${seatLabel}:${notes}` : plainKey;
  return { ...line, cartKey, notes, seatLabel };
}

/** Gives some of a line's units these details. They join the line that already has the same ones. */
export function changeKitchenDetails(
  cart: readonly CartLine[],
  line: CartLine,
  details: KitchenDetails,
  units = line.quantity,
): CartLine[] {
  const changed = { ...describeForKitchen(line, details), quantity: units };
  const isAlike = (other: CartLine) => other !== line && getMergeKey(other) === getMergeKey(changed);
  const alike = cart.find(isAlike);
  const left = line.quantity - units;
  return cart.flatMap((known) => {
    if (known === alike) return [{ ...known, quantity: known.quantity + units }];
    if (known !== line) return [known];
    return [...(left > 0 ? [{ ...line, quantity: left }] : []), ...(alike ? [] : [changed])];
  });
}

/** Adds a wish to a note, or takes it out again. */
export function toggleWish(notes: string, wish: string): string {
  const wishes = listWishes(notes);
  const others = wishes.filter((known) => known !== wish);
  return (others.length < wishes.length ? others : [...wishes, wish]).join(", ").slice(0, LONGEST_KITCHEN_NOTE);
}

export const listWishes = (notes: string): string[] =>
  notes
    .split(",")
    .map((wish) => wish.trim())
    .filter(Boolean);
