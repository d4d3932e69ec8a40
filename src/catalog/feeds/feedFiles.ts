import { saveBlobFileToDownloads } from "../../core/native/nativeFileDownloads";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { normalizeStoreSlug } from "../../core/settings/storeAddresses";
import type { FeedNetwork } from "./feedAddress";

const CSV_TYPE = "text/csv;charset=utf-8";

/** Saves a feed on the device, to check what a network will read. Returns false if that isn't possible. */
export function saveFeedFile(network: FeedNetwork, { name, id }: StoreRecord, csv: string): Promise<boolean> {
  return saveCsvFile(`catalogo-${network}-${normalizeStoreSlug(name || id)}.csv`, csv);
}

export async function saveCsvFile(filename: string, csv: string): Promise<boolean> {
  const blob = new Blob([csv], { type: CSV_TYPE });
  const { saved } = await saveBlobFileToDownloads({ filename, blob, mimeType: CSV_TYPE });
  return saved;
}
