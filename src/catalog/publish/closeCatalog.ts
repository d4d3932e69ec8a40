/*
 * Closes a blocked store's catalog in a fixed order: it reads what is known about earlier
 * publications, writes the blocked index document, and only then deletes files. The steps object
 * runs the reading and is handed on to the later stages.
 */
import { tidyEarlierCatalogs } from "./earlierCatalogs";
import type { IndexDocSource } from "./indexDocument";
import type { PublicationInput } from "./publication";
import { readHeardPublications } from "./publicationOrder";
import type { PublicationSteps } from "./publicationSteps";
import { buildCatalogPublishPayload } from "./publishPayload";
import { publishCatalogIndexDocument, readKnownIndexDocs } from "./writeIndexDocuments";

/** Takes the catalog of a blocked store offline: all its names are closed, and its files are deleted. */
export async function closeBlockedCatalog(
  input: Pick<PublicationInput, "uid" | "store">,
  steps: PublicationSteps,
): Promise<void> {
  const payload = buildCatalogPublishPayload(input);
  const heard = await steps.run("store-read", () => readHeardPublications(input));
  const { isSlugTaken } = await readKnownIndexDocs(input, payload, steps);
  const source: IndexDocSource = { payload, status: "blocked", isSlugTaken };
  const indexDoc = await publishCatalogIndexDocument(source, steps, heard);
  // Tidying takes the names and the owner from the written document. Without one, no files are
  // deleted.
  if (indexDoc) await tidyEarlierCatalogs(source, indexDoc, steps);
}
