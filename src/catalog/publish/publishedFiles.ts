import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { loadFileService } from "../../core/backend/storeMedia";
import { toFields } from "../../core/rules/cloudValues";
import { fetchSnapshotJson } from "../snapshot/fetchSnapshotJson";
import { isSnapshotManifest, type SnapshotChunkDescriptor } from "../snapshot/snapshotChunks";
import {
  getCatalogJsonPath,
  getChunkPath,
  getManifestPath,
  getManifestUrl,
  type SnapshotSourceType,
} from "../snapshot/snapshotFiles";

/**
 * Returns the chunks that buyers load now, so that a publication only uploads what has changed. A failed publication
 * may have replaced chunks that the manifest doesn't know, and those are left out. If the chunks can't be read, the
 * list is empty and all are uploaded.
 */
export async function readPublishedChunks(catalogId: string): Promise<SnapshotChunkDescriptor[]> {
  const file = await fetchSnapshotJson(getManifestUrl(catalogId), { cacheMode: "no-store" });
  if (!file.ok || !isSnapshotManifest(file.json)) return [];
  const { chunks } = file.json;
  const versions = await Promise.all(chunks.map(({ index }) => readChunkVersion(getChunkPath(catalogId, index))));
  return chunks.filter(({ snapshotVersion }, place) => snapshotVersion && versions[place] === snapshotVersion);
}

const LOOK_LIMIT_MS = 4_500;

async function readChunkVersion(path: string): Promise<unknown> {
  const [{ firebaseStorage }, { getMetadata, ref }] = await loadFileService();
  const description = awaitCloudWrite(() => getMetadata(ref(firebaseStorage, path)), LOOK_LIMIT_MS);
  return description.then(
    ({ customMetadata }) => customMetadata?.snapshotVersion,
    () => undefined,
  );
}

const CURRENT_PATHS: Record<SnapshotSourceType, (catalogId: string) => string> = {
  "catalog-json": getCatalogJsonPath,
  manifest: getManifestPath,
};

/**
 * Deletes the current files that won't be replaced any more. Buyers' pages take the first current file that loads, so
 * its old prices would stay forever. That concerns the file of the form that the catalog no longer has, and both files
 * of a catalog that no longer exists. All are tried before this rejects because one is still there.
 */
export async function deleteCurrentSnapshotFiles(
  catalogIds: readonly string[],
  publishedForm?: SnapshotSourceType,
): Promise<void> {
  const paths = Object.entries(CURRENT_PATHS).flatMap(([form, getPath]) =>
    form === publishedForm ? [] : catalogIds.map(getPath).filter(Boolean),
  );
  const [{ firebaseStorage }, { deleteObject, ref }] = await loadFileService();
  const deletions = [...new Set(paths)].map((path) =>
    awaitCloudWrite(() => deleteObject(ref(firebaseStorage, path))).catch((error: unknown) => {
      if (toFields(error).code !== "storage/object-not-found") throw error;
    }),
  );
  const failure = (await Promise.allSettled(deletions)).find(({ status }) => status === "rejected");
  if (failure?.status === "rejected") throw failure.reason;
}
