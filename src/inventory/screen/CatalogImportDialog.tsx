/*
 * Connects the inventory screen to the import of a catalog: it picks the wording for a shop or a
 * restaurant and hands on the data and callbacks that the import needs.
 */
import type { InventoryProduct } from "../../goods/model/productRecord";
import { mergeProductImages } from "../editor/mergeProductImages";
import { OwnStoreImport } from "../import/OwnStoreImport";
import type { InventoryScreenProps } from "./inventoryScreenProps";

interface CatalogImportDialogProps extends InventoryScreenProps {
  /** All products except component groups. */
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

/**
 * Typed after the shop's texts, so a key that is missing here fails to compile. The spread below
 * thus fills the same props in both modes.
 */
const restaurantTexts: typeof shopTexts = {
  title: "Importar menú",
  introTitle: "Quorvi separa platos, bebidas, fotos, presentaciones y adiciones.",
  introDescription:
    "Nada entra al menú sin tu revisión. Cada plato o bebida se abrirá en el formulario normal antes de guardarse.",
  reviewDestination: "Menú",
};

/** Fills the inventory from a catalog that somebody else has already written. */
export default function CatalogImportDialog(props: CatalogImportDialogProps) {
  const { restaurantMode } = props;
  // The import receives `products` as its inventory, so component groups stay out of what it works
  // with. Found images are merged with the full props at hand, since `mergeProductImages` takes
  // them as its second argument.
  return (
    <OwnStoreImport
      {...(restaurantMode ? restaurantTexts : shopTexts)}
      restaurantMode={restaurantMode}
      storeId={props.storeId}
      catalogCategories={props.catalogCategories}
      inventory={props.products}
      onPrepareDrafts={props.onPrepareDrafts}
      onMergeProductImages={(found) => mergeProductImages(found, props)}
      showNotification={props.showNotification}
      onClose={props.onClose}
    />
  );
}
