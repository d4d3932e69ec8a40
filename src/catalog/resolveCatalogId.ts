import { PUBLIC_CATALOGS } from "../core/backend/publicDatabase";
import { listPublicDocuments, type PublicDocument, readPublicDocument } from "../core/backend/publicDocuments";
import { type Fields, isValidDocumentId } from "../core/rules/cloudValues";
import { slugify, toText } from "../core/rules/text";
import { getCatalogIdSlug, isCompositeCatalogId, normalizeStoreSlug } from "../core/settings/storeAddresses";

/**
 * Buyers come with whatever their link says: a catalog's id, the store's short name, or what either was called years ago.
 *
 *   direct           the index document of that name is the catalog's own
 *   alias            it leads to the catalog's present name
 *   slug             no document has the short name, and one catalog's id begins with it
 *   slug-ambiguous   several do
 *   slug-missing, direct-missing   there is no such catalog
 *   unanswered       the cloud couldn't be asked
 */
export interface CatalogIdResolution {
  catalogId: string;
  source: "direct" | "alias" | "slug" | "slug-ambiguous" | "slug-missing" | "direct-missing" | "unanswered";
  indexDoc?: Fields;
}

/** Never fails. */
export async function resolvePublicCatalogId(name: string): Promise<CatalogIdResolution> {
  try {
    const indexDoc = await readIndexDoc(name);
    if (indexDoc) return await followAliases({ catalogId: name, source: "direct", indexDoc });
    const slug = slugify(name) && normalizeStoreSlug(name);
    if (!slug || isCompositeCatalogId(name)) return { catalogId: name, source: "direct-missing" };
    // People type the store's name as it stands over its door: "Café Ñandú".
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

/** One that a failed publication forgot may lead to another alias, but none in a circle leads on for ever. */
const MOST_ALIASES = 3;

/** The document under the catalog's present name is the one that counts: a copy may not know yet that it was closed. */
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

/** Very old documents hold their products themselves. */
const leadsOn = ({ snapshotAliasOnly, snapshotOwnershipOnly, items, products }: Fields) =>
  snapshotAliasOnly === true || snapshotOwnershipOnly === true || !(Array.isArray(items) || Array.isArray(products));

const PAGE_SIZE = 10;
const LAST_CHARACTER = "\uf8ff";

/** "luz" isn't "luz-norte", whose id begins with it too. Two are enough to know that the name isn't clear. */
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
