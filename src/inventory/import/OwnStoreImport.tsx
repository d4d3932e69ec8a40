/*
 * Fills in the backend settings, session check, database and owner that the import dialog needs,
 * so that a caller passes only what concerns its store.
 */
import { useMemo } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { backendAuth } from "../../core/backend/backendAuth";
import { backendDb } from "../../core/backend/backendDb";
import { callableClientSettings } from "../../core/backend/callableClientSettings";
import { ensureSecureCurrentSession } from "../../core/backend/secureSession";
import { normalizeCatalogCategories } from "../../goods/model/catalogCategories";
import CatalogImportModal from "./CatalogImportModal";
import type { CatalogImportShell } from "./catalogImport";

interface OwnStoreImportProps
  extends Omit<CatalogImportShell, "functionsInstance" | "callableFactory" | "ownerUid" | "categories"> {
  /** The categories as the store's record holds them. */
  catalogCategories: unknown;
}

/** Imports products into a store of the signed-in person. */
export function OwnStoreImport({ catalogCategories, ...shell }: OwnStoreImportProps) {
  // The spread comes last, so a caller's `allowPhoto` overrides the default. The account data
  // owner takes precedence over the signed-in user's id, with an empty text if neither exists.
  // Memoizing keeps the same categories until the raw value changes.
  return (
    <CatalogImportModal
      isOpen
      allowPhoto
      {...callableClientSettings}
      prepareAuthenticatedSession={ensureSecureCurrentSession}
      firestoreDb={backendDb}
      ownerUid={getAccountDataOwner() || backendAuth.currentUser?.uid || ""}
      categories={useMemo(() => normalizeCatalogCategories(catalogCategories), [catalogCategories])}
      {...shell}
    />
  );
}
