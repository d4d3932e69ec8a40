/*
 * Gathers three settings in one window: what the catalog shows first, the order of the products,
 * and the categories with their covers. The window keeps no draft, so a change goes straight to
 * the settings form and closing doesn't undo it. The part about categories appears only while the
 * catalog opens with them. Only the folding of the product order is the window's own state.
 */
import { type ComponentProps, useState } from "react";
import { FoldedBlock } from "../../store-settings/FoldedBlock";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { CatalogBlockProps } from "./catalogBlock";
import { CatalogProductOrderList } from "./categories/CatalogProductOrderList";
import { CategoriesWithCovers } from "./categories/CategoriesWithCovers";
import { OpeningViewChoice } from "./OpeningViewChoice";

/**
 * The two cover props take their types from CategoriesWithCovers, since the window merely hands
 * them on. Their state lives in CatalogSettingsSection, so it outlasts the window.
 */
interface CategoryViewDialogProps
  extends CatalogBlockProps,
    Pick<ComponentProps<typeof CategoriesWithCovers>, "hasOwnCovers" | "setOwnCovers"> {
  /** True when the person came to sort the products. */
  beginsWithOrder: boolean;
  /**
   * The parent must stop rendering the window here, because isOpen is fixed to true below.
   */
  onClose: () => void;
}

/**
 * The window for the catalog's first view, the order of its products, and its categories. They are saved with the other
 * settings.
 */
export default function CategoryViewDialog(props: CategoryViewDialogProps) {
  // The handlers below each pass change an object with just the setting they edit, so change has
  // to leave the others as they are.
  const { values, change, restaurantMode, goods, onClose } = props;
  // The prop counts only on mounting; later the person folds the block freely. This works because
  // the window is mounted anew for each opening. If it stayed mounted, someone coming back to sort
  // the products could find the list folded.
  const [isOrderOpen, setOrderOpen] = useState(props.beginsWithOrder);
  // The product order stays available whichever first view is chosen. Turning off the view with
  // categories merely hides their settings: no change is sent for them, so the categories and the
  // choice about uncategorized products are back when it is turned on again.
  return (
    <QuorviModal
      isOpen
      title={restaurantMode ? "Organización del menú digital" : "Configuracion vista de categorias"}
      maxWidth="sm:max-w-3xl"
      mobileFull
      allowTouchScroll
      backLayerId="admin:catalog:category-settings"
      backLayerLabel={restaurantMode ? "Editar vista del menú digital" : "Editar vista de catalogo"}
      backLayerPriority={930}
      bodyClassName="flex flex-col gap-4"
      onClose={onClose}
    >
      <OpeningViewChoice
        showsCategoriesFirst={values.catalogShowCategoriesFirst}
        onChange={(catalogShowCategoriesFirst) => change({ catalogShowCategoriesFirst })}
        restaurantMode={restaurantMode}
        menuHint="El menú abre mostrando primero sus categorías."
      />
      <FoldedBlock
        title={restaurantMode ? "Ordenar platos y bebidas" : "Cambiar orden de productos"}
        text={
          restaurantMode
            ? "Arrastra desde la imagen de cada plato o bebida."
            : "Arrastra desde la primera imagen de cada producto."
        }
        isOpen={isOrderOpen}
        onToggle={() => setOrderOpen(!isOrderOpen)}
      >
        <CatalogProductOrderList
          order={values.catalogProductOrder}
          change={(catalogProductOrder) => change({ catalogProductOrder })}
          inventory={goods.products}
          restaurantMode={restaurantMode}
        />
      </FoldedBlock>
      {values.catalogShowCategoriesFirst && (
        <>
          <QuorviCheckbox
            label={
              restaurantMode
                ? "Mostrar platos y bebidas sin categoría en el menú"
                : "Mostrar productos sin categoria en el catalogo"
            }
            checked={values.catalogShowUncategorized}
            onChange={({ target }) => change({ catalogShowUncategorized: target.checked })}
          />
          <CategoriesWithCovers
            categories={values.catalogCategories}
            change={(catalogCategories) => change({ catalogCategories })}
            inventory={goods.products}
            restaurantMode={restaurantMode}
            showNotification={props.showNotification}
            hasOwnCovers={props.hasOwnCovers}
            setOwnCovers={props.setOwnCovers}
          />
        </>
      )}
    </QuorviModal>
  );
}
