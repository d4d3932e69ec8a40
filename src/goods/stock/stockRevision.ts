import { drawRandomCharacters } from "../../core/rules/codes";

/** Marks a change of a product's stock. Pages opened over plain HTTP in the local network have no UUIDs. */
export function createStockRevision(): string {
  return crypto.randomUUID?.() ?? drawRandomCharacters(20);
}
