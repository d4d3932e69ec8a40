import { generateShortId } from "../../core/rules/codes";
import { sanitizePlainText } from "../../core/rules/text";

/** An id of signs alone is none, and its entry goes: with another one nothing would find it that refers to it. */
export function readSettingId(stored: unknown, fallback: string): string {
  return (sanitizePlainText(stored, 60) || fallback).replace(/[^\w-]/g, "");
}

export function keepFirstOfEachId<Entry extends { id: string }>(entries: readonly Entry[]): Entry[] {
  const ids = entries.map(({ id }) => id);
  return entries.filter(({ id }, index) => id && ids.indexOf(id) === index);
}

/**
 * Returns the first number that no entry of this kind has, and an id with it. Two people who each add an entry at the same
 * time get the same number, so a part of the id is random: otherwise one entry would take the other's place.
 */
export function numberNewEntry(entries: readonly { id: string }[], kind: string, first = 1) {
  let number = first;
  while (entries.some(({ id }) => `${id}-`.startsWith(`${kind}-${number}-`))) number++;
  return { number, id: `${kind}-${number}-${generateShortId()}` };
}
