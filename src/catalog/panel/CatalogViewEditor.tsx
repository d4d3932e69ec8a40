import { useState } from "react";
import { useCatalogImageEditor } from "../../admin/appearance/useCatalogImageEditor";
import { QuorviRadioRows } from "../../ui/controls/QuorviRadioRows";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { LogoEditorModal } from "../../ui/images/LogoEditorModal";
import { SavingFormDialog } from "../../ui/modal/SavingFormDialog";
import { CatalogCategoriesManager } from "../settings/categories/CatalogCategoriesManager";
import type { CatalogPanelProps } from "./catalogPanelProps";
import { type CatalogView, readCatalogView, saveCatalogView } from "./catalogView";

const MAX_COVER_BYTES = 153_600;

/** How the catalog opens, and its categories. Nothing of it counts before it is saved. */
export default function CatalogViewEditor(props: CatalogPanelProps & { onClose: () => void }) {
  const { restaurantMode, shell, onClose } = props;
  const [before] = useState(() => readCatalogView(props.store));
  const [view, setView] = useState(before);
  const [hasOwnCovers, setHasOwnCovers] = useState(false);
  const change = (patch: Partial<CatalogView>) => setView((shown) => ({ ...shown, ...patch }));
  const covers = useCatalogImageEditor({
    values: view,
    change: ({ catalogCategories = view.catalogCategories }) => change({ catalogCategories }),
    showNotification: shell.showNotification,
    failure: "No se pudo procesar la portada de categoria.",
  });
  return (
    <>
      <SavingFormDialog
        title={restaurantMode ? "Editar vista del menú" : "Editar vista de catalogo"}
        maxWidth="sm:max-w-3xl"
        mobileFull
        backLayerId="catalog:view"
        submitLabel="Guardar cambios"
        savingLabel="Guardando..."
        save={async () => {
          if (await saveCatalogView(view, before, shell)) onClose();
        }}
        onClose={onClose}
      >
        <QuorviRadioRows
          name="catalog-opening-view"
          label="Vista inicial"
          value={view.catalogShowCategoriesFirst ? "categories" : "products"}
          options={restaurantMode ? restaurantViews : shopViews}
          onChange={(opening) => change({ catalogShowCategoriesFirst: opening === "categories" })}
        />
        <QuorviCheckbox
          label={
            restaurantMode ? "Mostrar platos y bebidas sin categoría" : "Mostrar productos sin categoria en el catalogo"
          }
          checked={view.catalogShowUncategorized}
          onChange={({ target }) => change({ catalogShowUncategorized: target.checked })}
        />
        {view.catalogShowCategoriesFirst && (
          <CatalogCategoriesManager
            categories={view.catalogCategories}
            change={(catalogCategories) => change({ catalogCategories })}
            inventory={props.inventory}
            customCoversEnabled={hasOwnCovers}
            onToggleCustomCovers={() => setHasOwnCovers(!hasOwnCovers)}
            restaurantMode={restaurantMode}
            onCatalogImageUpload={covers.openCatalogImageEditor}
            onCatalogCategoryImageEdit={covers.editCatalogCategoryImage}
          />
        )}
      </SavingFormDialog>
      <LogoEditorModal
        {...covers.editor}
        title="Ajustar portada"
        saveLabel="Usar portada"
        maxBytes={MAX_COVER_BYTES}
        allowBackgroundControls={false}
        backLayerId="catalog:cover-editor"
      />
    </>
  );
}

type OpeningView = { value: "products" | "categories"; label: string; description: string };

const shopViews: readonly OpeningView[] = [
  { value: "products", label: "Productos", description: "El catalogo abre directo en productos." },
  { value: "categories", label: "Categorias", description: "El catalogo abre con categorias activas." },
];

const restaurantViews: readonly OpeningView[] = [
  {
    value: "products",
    label: "Platos y bebidas",
    description: "El menú abre directamente en platos y bebidas.",
  },
  { value: "categories", label: "Categorias", description: "El menú abre primero con sus categorías." },
];
