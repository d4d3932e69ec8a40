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
  /** As the store's record holds them. */
  catalogCategories: unknown;
}

/** Brings products into a store of whoever is signed in. */
export function OwnStoreImport({ catalogCategories, ...shell }: OwnStoreImportProps) {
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
