import { isPermissionDeniedError } from "../../core/backend/cloudErrors";
import type { Fields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { PublicCatalogIndexDoc } from "./indexDocument";
import type { CatalogPublishPayload } from "./publishPayload";
import { deleteIndexDoc, readPublicCatalogIndexDoc, writeIndexDoc } from "./storedIndexDocuments";

interface AliasWrite {
  uid: string;
  payload: Pick<CatalogPublishPayload, "id" | "legacyId" | "storeId">;
  aliasDoc: PublicCatalogIndexDoc;
  merge?: boolean;
  signal?: AbortSignal;
}

type AliasOutcome =
  | { ok: true; skipped?: true /** `repaired`: an older document of the store was deleted first. */; repaired?: true }
  | { ok: false; error: unknown };

/** Writes the document of a catalog's short name. If another account's store already has that name, it keeps it. */
export async function writePublicCatalogAliasDoc(write: AliasWrite): Promise<AliasOutcome> {
  const { uid, payload, aliasDoc, merge, signal } = write;
  const { id } = aliasDoc;
  if (!id || id === payload.id || id === payload.legacyId) return { ok: true, skipped: true };
  try {
    await writeIndexDoc(id, aliasDoc, { merge, signal });
    return { ok: true };
  } catch (error) {
    if (!isPermissionDeniedError(error)) return { ok: false, error };
    const existingData = (await readPublicCatalogIndexDoc(id)) ?? {};
    if (!isReplaceableAliasConflict({ existingData, uid, payload, aliasDoc })) return { ok: false, error };
  }
  await deleteIndexDoc(id, signal);
  await writeIndexDoc(id, aliasDoc, { signal });
  return { ok: true, repaired: true };
}

interface AliasConflict extends Pick<AliasWrite, "uid" | "payload" | "aliasDoc"> {
  existingData: Fields;
}

/**
 * Returns whether an old document under the short name may be deleted. Before there were aliases, a catalog's whole
 * document could have the short name, and the cloud doesn't allow changing one into the other. It may only be deleted
 * if all of its fields say that it belongs to this store.
 */
export function isReplaceableAliasConflict({ existingData, uid, payload, aliasDoc }: AliasConflict): boolean {
  const { id, publicSlug, snapshotAliasOnly, canonicalCatalogId } = aliasDoc;
  const isEmptyOr = (field: string, expected: string) => ["", expected].includes(toText(existingData[field]).trim());
  return (
    uid !== "" &&
    snapshotAliasOnly === true &&
    id !== "" &&
    id === publicSlug &&
    id !== payload.id &&
    id !== payload.legacyId &&
    existingData.snapshotAliasOnly !== true &&
    existingData.ownerUid === uid &&
    existingData.storeId === payload.storeId &&
    isEmptyOr("canonicalCatalogId", canonicalCatalogId) &&
    isEmptyOr("legacyId", payload.legacyId)
  );
}
