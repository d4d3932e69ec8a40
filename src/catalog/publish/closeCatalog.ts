import { tidyEarlierCatalogs } from "./earlierCatalogs";
import type { IndexDocSource } from "./indexDocument";
import type { PublicationInput } from "./publication";
import { readHeardPublications } from "./publicationOrder";
import type { PublicationSteps } from "./publicationSteps";
import { buildCatalogPublishPayload } from "./publishPayload";
import { publishCatalogIndexDocument, readKnownIndexDocs } from "./writeIndexDocuments";

/** Takes a blocked store's catalog from the net: none of its names leads anywhere, and its files go. */
export async function closeBlockedCatalog(
  input: Pick<PublicationInput, "uid" | "store">,
  steps: PublicationSteps,
): Promise<void> {
  const payload = buildCatalogPublishPayload(input);
  const heard = await steps.run("store-read", () => readHeardPublications(input));
  const { isSlugTaken } = await readKnownIndexDocs(input, payload, steps);
  const source: IndexDocSource = { payload, status: "blocked", isSlugTaken };
  const indexDoc = await publishCatalogIndexDocument(source, steps, heard);
  if (indexDoc) await tidyEarlierCatalogs(source, indexDoc, steps);
}
