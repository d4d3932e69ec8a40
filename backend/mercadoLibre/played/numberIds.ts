import { createHash } from "node:crypto";

/** Returns a number that is always the same for a text, since the marketplace's ids are numbers. */
export function toNumberId(text: string): string {
  return String(createHash("sha256").update(text).digest().readUIntBE(0, 6) % 10 ** 10).padStart(10, "1");
}
