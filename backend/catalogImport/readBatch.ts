import type { CatalogImportResult } from "../../src/inventory/import/importResult";
import { createPageOpener } from "./openPage";
import { type ReadingTools, readShopBatch, type ShopBatch } from "./readShop";

export interface ImportSurroundings {
  /** Beginnings of addresses on this machine that may be read, beside all public ones. */
  localSites: readonly string[];
  /** Ends what still runs. */
  signal: AbortSignal;
}

/** Wherever no other site may be read, and nobody ends what runs. */
export const PUBLIC_SITES: ImportSurroundings = { localSites: [], signal: new AbortController().signal };

interface Reading extends Pick<ReadingTools, "report"> {
  limitMs: number;
  onRetry?: () => void;
}

export function readBatch(
  batch: ShopBatch,
  surroundings: ImportSurroundings,
  { limitMs, report, onRetry = () => {} }: Reading,
): Promise<CatalogImportResult> {
  const end = Date.now() + limitMs;
  const openPage = createPageOpener({ ...surroundings, onRetry });
  return readShopBatch(batch, { openPage, report, isTimeUp: () => Date.now() > end });
}
