import { useMemo } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { backendAuth } from "../../core/backend/backendAuth";
import { backendDb } from "../../core/backend/backendDb";
import { callableClientSettings } from "../../core/backend/callableClientSettings";
import { ensureSecureCurrentSession } from "../../core/backend/secureSession";
import { normalizeCatalogCategories } from "../../goods/model/catalogCategories";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { mergeProductImages } from "../editor/mergeProductImages";
import CatalogImportModal from "../import/CatalogImportModal";
import type { InventoryScreenProps } from "./inventoryScreenProps";

interface CatalogImportDialogProps extends InventoryScreenProps {
  /** Those that aren't groups of components. */
  products: readonly InventoryProduct[];
  onClose: () => void;
}

const shopTexts = {
  title: "Importar catálogo",
  introTitle: "Quorvi separa productos, fotos, variables y opcionales.",
  introDescription:
    "Nada entra al inventario sin tu revisión. Los productos se abrirán en el formulario normal antes de guardarse.",
  reviewDestination: "Inventario",
};

const restaurantTexts: typeof shopTexts = {
  title: "Importar menú",
  introTitle: "Quorvi separa platos, bebidas, fotos, presentaciones y adiciones.",
  introDescription:
    "Nada entra al menú sin tu revisión. Cada plato o bebida se abrirá en el formulario normal antes de guardarse.",
  reviewDestination: "Menú",
};

/** Fills the inventory from what somebody else has written down already. */
export default function CatalogImportDialog(props: CatalogImportDialogProps) {
  const { restaurantMode, catalogCategories } = props;
  return (
    <CatalogImportModal
      isOpen
      allowPhoto
      {...(restaurantMode ? restaurantTexts : shopTexts)}
      {...callableClientSettings}
      prepareAuthenticatedSession={ensureSecureCurrentSession}
      firestoreDb={backendDb}
      restaurantMode={restaurantMode}
      storeId={props.storeId}
      ownerUid={getAccountDataOwner() || backendAuth.currentUser?.uid || ""}
      categories={useMemo(() => normalizeCatalogCategories(catalogCategories), [catalogCategories])}
      inventory={props.products}
      onPrepareDrafts={props.onPrepareDrafts}
      onMergeProductImages={(found) => mergeProductImages(found, props)}
      showNotification={props.showNotification}
      onClose={props.onClose}
    />
  );
}
