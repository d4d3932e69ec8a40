import { PUBLIC_CATALOGS } from "../core/backend/publicDatabase";
import { listPublicDocuments, type PublicDocument, readPublicDocument } from "../core/backend/publicDocuments";
import { type Fields, isValidDocumentId } from "../core/rules/cloudValues";
import { slugify, toText } from "../core/rules/text";
import {
  getCatalogIdSlug,
  getLastingCatalogId,
  isCompositeCatalogId,
  normalizeStoreSlug,
} from "../core/settings/storeAddresses";

/**
 * Finds the catalog for the name in a buyer's link: a catalog's id, the store's short name, or an earlier form of either.
 *
 *   direct           the index document with that name is the catalog's own
 *   alias            it leads to the catalog's present name
 *   slug             there is no such document, and exactly one catalog's id begins with the short name
 *   slug-ambiguous   the ids of several catalogs do
 *   slug-missing, direct-missing   there is no such catalog
 *   unanswered       the cloud couldn't be reached
 */
export interface CatalogIdResolution {
  catalogId: string;
  source: "direct" | "alias" | "slug" | "slug-ambiguous" | "slug-missing" | "direct-missing" | "unanswered";
  indexDoc?: Fields;
}

/** Finds the catalog. It never throws. */
export async function resolvePublicCatalogId(name: string): Promise<CatalogIdResolution> {
  try {
    const indexDoc = await readIndexDoc(name);
    if (indexDoc) return await followAliases({ catalogId: name, source: "direct", indexDoc });
    if (isCompositeCatalogId(name)) return await findRenamedCatalog(name);
    const slug = slugify(name) && normalizeStoreSlug(name);
    if (!slug) return { catalogId: name, source: "direct-missing" };
    // People also type the store's name as it is written on its door, such as "Café Ñandú".
    if (slug !== name) return await resolvePublicCatalogId(slug);
    const [found, ...others] = await findCatalogsOfSlug(name);
    if (!found) return { catalogId: name, source: "slug-missing" };
    if (others.length > 0) return { catalogId: name, source: "slug-ambiguous" };
    return await followAliases({ catalogId: found.id, source: "slug", indexDoc: found.fields });
  } catch {
    return { catalogId: name, source: "unanswered" };
  }
}

async function readIndexDoc(id: string): Promise<Fields | undefined> {
  return isValidDocumentId(id) ? readPublicDocument(PUBLIC_CATALOGS, id) : undefined;
}

/**
 * Finds the catalog of a store that was renamed before its first publication, and had already given its link to somebody.
 * Each publication leaves a document without the store's name in its id.
 */
async function findRenamedCatalog(name: string): Promise<CatalogIdResolution> {
  const catalogId = getLastingCatalogId(name);
  const indexDoc = await readIndexDoc(catalogId);
  return indexDoc
    ? followAliases({ catalogId, source: "alias", indexDoc })
    : { catalogId: name, source: "direct-missing" };
}

/**
 * The number of aliases to follow. After a failed publication an alias may lead to another one, but a circle must end.
 */
const MOST_ALIASES = 3;

/**
 * Follows aliases to the document with the catalog's present name. A copy may not know yet that the catalog was closed.
 */
async function followAliases(
  resolution: CatalogIdResolution & { indexDoc: Fields },
  left = MOST_ALIASES,
): Promise<CatalogIdResolution> {
  const { catalogId, indexDoc } = resolution;
  const next = toText(indexDoc.canonicalCatalogId).trim();
  if (!next || next === catalogId || !leadsOn(indexDoc) || left === 0) return resolution;
  const nextDoc = await readIndexDoc(next).catch(() => undefined);
  const alias = { catalogId: next, source: "alias", indexDoc: nextDoc ?? indexDoc } as const;
  return nextDoc ? followAliases(alias, left - 1) : alias;
}

/** Returns false for very old documents that contain their products themselves. */
const leadsOn = ({ snapshotAliasOnly, snapshotOwnershipOnly, items, products }: Fields) =>
  snapshotAliasOnly === true || snapshotOwnershipOnly === true || !(Array.isArray(items) || Array.isArray(products));

const PAGE_SIZE = 10;
const LAST_CHARACTER = "\uf8ff";

/**
 * Finds the catalogs whose ids begin with exactly this short name. "luz" must not find "luz-norte". The search ends
 * after two, because the name is ambiguous then.
 */
async function findCatalogsOfSlug(slug: string): Promise<PublicDocument[]> {
  const found: PublicDocument[] = [];
  let after = `${slug}-`;
  for (;;) {
    const page = await listPublicDocuments(PUBLIC_CATALOGS, {
      after,
      until: `${slug}-${LAST_CHARACTER}`,
      limit: PAGE_SIZE,
    });
    found.push(...page.filter(({ id }) => getCatalogIdSlug(id) === slug));
    if (found.length > 1 || page.length < PAGE_SIZE) return found;
    after = page.at(-1)?.id ?? "";
  }
}
