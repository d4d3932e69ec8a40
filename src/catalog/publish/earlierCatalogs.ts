import type { IndexDocSource, PublicCatalogIndexDoc } from "./indexDocument";
import type { PublicationSteps } from "./publicationSteps";
import { deleteCurrentSnapshotFiles } from "./publishedFiles";
import { listIndexDocIdsOfStore } from "./storedIndexDocuments";
import { writeAlias } from "./writeIndexDocuments";

/**
 * Buyers' pages take the first file that they find, so none may stay that a new publication doesn't replace:
 *
 * - a catalog that grew into several files, or shrank into one, leaves its file of the other form;
 * - one that is called otherwise now leaves those under its earlier names, which lead to the new catalog from here on.
 *
 * What fails is tried again with the next publication.
 */
export async function tidyEarlierCatalogs(
  source: IndexDocSource,
  { id, legacyId, publicSlug, ownerUid, storeId }: PublicCatalogIndexDoc,
  steps: PublicationSteps,
): Promise<void> {
  const publishedForm = source.publishResult?.chunkCount ? "manifest" : "catalog-json";
  const presentNames = source.isSlugTaken ? [id] : [id, publicSlug];
  await steps.runSoft("earlier-files", () => deleteCurrentSnapshotFiles(presentNames, publishedForm));

  const names = (await steps.runSoft("earlier-names", () => listIndexDocIdsOfStore(ownerUid, storeId))) ?? [];
  const earlierNames = names.filter((name) => ![id, legacyId, publicSlug].includes(name));
  if (earlierNames.length === 0) return;
  for (const name of earlierNames) await writeAlias(source, steps, name);
  await steps.runSoft("earlier-files", () => deleteCurrentSnapshotFiles(earlierNames));
}
