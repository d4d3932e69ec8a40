import { normalizeSearchText } from "../../src/core/rules/search";

/** Readable, so that a test can name a product. */
export function toSampleId(name: string): string {
  return normalizeSearchText(name).replaceAll(" ", "-");
}
