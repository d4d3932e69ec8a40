import type { CatalogImportResult } from "../../src/inventory/import/importResult";
import { createPageOpener } from "./openPage";
import { type ReadingTools, readShopBatch, type ShopBatch } from "./readShop";

export interface ImportSurroundings {
  /** The beginnings of addresses on this machine that may be read besides all public ones. */
  localSites: readonly string[];
  /** Ends whatever is still running. */
  signal: AbortSignal;
}

/** For places where no local address may be read, and where nobody ends what is running. */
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
