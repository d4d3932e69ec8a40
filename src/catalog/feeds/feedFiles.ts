import { saveBlobFileToDownloads } from "../../core/native/nativeFileDownloads";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { normalizeStoreSlug } from "../../core/settings/storeAddresses";
import type { FeedNetwork } from "./feedAddress";

const CSV_TYPE = "text/csv;charset=utf-8";

/** For somebody who wants to see what a network will read. False where the file isn't on the device. */
export function saveFeedFile(network: FeedNetwork, { name, id }: StoreRecord, csv: string): Promise<boolean> {
  return saveCsvFile(`catalogo-${network}-${normalizeStoreSlug(name || id)}.csv`, csv);
}

export async function saveCsvFile(filename: string, csv: string): Promise<boolean> {
  const blob = new Blob([csv], { type: CSV_TYPE });
  const { saved } = await saveBlobFileToDownloads({ filename, blob, mimeType: CSV_TYPE });
  return saved;
}
