import { toText } from "./text";

const REFERENCES: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;", "'": "&#39;" };

/** For texts and quoted attributes of pages that are written as text. */
export function escapeHtml(text: unknown): string {
  return toText(text).replace(/[&<>"']/g, (character) => REFERENCES[character] ?? character);
}
