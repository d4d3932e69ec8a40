import { sanitizePlainText } from "../../core/rules/text";

/** An id of signs alone is none, and its entry goes: with another one nothing would find it that refers to it. */
export function readSettingId(stored: unknown, fallback: string): string {
  return (sanitizePlainText(stored, 60) || fallback).replace(/[^\w-]/g, "");
}

export function keepFirstOfEachId<Entry extends { id: string }>(entries: readonly Entry[]): Entry[] {
  const ids = entries.map(({ id }) => id);
  return entries.filter(({ id }, index) => id && ids.indexOf(id) === index);
}
