import type { IndexDocSource, PublicCatalogIndexDoc } from "./indexDocument";
import type { PublicationSteps } from "./publicationSteps";
import { deleteCurrentSnapshotFiles } from "./publishedFiles";
import { listIndexDocsOfStore } from "./storedIndexDocuments";
import { writeAlias } from "./writeIndexDocuments";

/**
 * Deletes the files of earlier publications that the new one doesn't replace, because buyers' pages take the first file that
 * they find:
 *
 * - a catalog that now has several files instead of one, or the reverse, leaves its file of the other form;
 * - a renamed catalog leaves files under its earlier names, which lead to the new catalog from now on;
 * - a blocked catalog leaves all of its files.
 *
 * Whatever fails is tried again with the next publication.
 */
export async function tidyEarlierCatalogs(
  source: IndexDocSource,
  { id, legacyId, publicSlug, ownerUid, storeId }: PublicCatalogIndexDoc,
  steps: PublicationSteps,
): Promise<void> {
  const isBlocked = source.payload.status === "blocked";
  const publishedForm = isBlocked ? undefined : source.publishResult?.chunkCount ? "manifest" : "catalog-json";
  const presentNames = source.isSlugTaken ? [id] : [id, publicSlug];
  await steps.runSoft("earlier-files", () => deleteCurrentSnapshotFiles(presentNames, publishedForm));

  const known = (await steps.runSoft("earlier-names", () => listIndexDocsOfStore(ownerUid, storeId))) ?? [];
  const earlier = known.filter(({ name }) => ![id, legacyId, publicSlug].includes(name));
  const neededFolders = new Set<string>();
  for (const { name, catalogId } of earlier) {
    // Until a name leads to the new catalog, its buyers need the files of the old one.
    if (!(await writeAlias(source, steps, name))) neededFolders.add(name).add(catalogId);
  }
  const emptied = earlier.map(({ name }) => name).filter((name) => !neededFolders.has(name));
  if (emptied.length > 0) await steps.runSoft("earlier-files", () => deleteCurrentSnapshotFiles(emptied));
}
