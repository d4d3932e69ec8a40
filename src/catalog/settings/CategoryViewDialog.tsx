import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { CatalogBlockProps } from "./catalogBlock";
import { CategoriesWithCovers } from "./categories/CategoriesWithCovers";
import { OpeningViewChoice } from "./OpeningViewChoice";

/** With what the catalog opens, and its categories. It is saved with the other settings. */
export default function CategoryViewDialog(props: CatalogBlockProps & { onClose: () => void }) {
  const { values, change, restaurantMode, goods, onClose } = props;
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
          />
        </>
      )}
    </QuorviModal>
  );
}
