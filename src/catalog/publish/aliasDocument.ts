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
  | { ok: true; skipped?: true /** An older document of the same store had to go first. */; repaired?: true }
  | { ok: false; error: unknown };

/** Gives a catalog its short name. Another account's store keeps it if it has it already. */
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
 * Before there were aliases, the whole document of a catalog could stand under its short name, and the cloud lets nobody
 * turn one into the other. It may go only where all of it says that it is this store's.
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
