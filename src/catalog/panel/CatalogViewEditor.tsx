import { useState } from "react";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { SavingFormDialog } from "../../ui/modal/SavingFormDialog";
import { CategoriesWithCovers } from "../settings/categories/CategoriesWithCovers";
import { OpeningViewChoice } from "../settings/OpeningViewChoice";
import type { CatalogPanelProps } from "./catalogPanelProps";
import { type CatalogView, readCatalogView, saveCatalogView } from "./catalogView";

const coverEditor = {
  title: "Ajustar portada",
  saveLabel: "Usar portada",
  maxBytes: 153_600,
  backLayerId: "catalog:cover-editor",
  // The editor lies above this dialog, so that "back" closes only the editor.
  backLayerPriority: 1_010,
};

/** The window for the catalog's first view and its categories. Changes take effect when they are saved. */
export default function CatalogViewEditor(props: CatalogPanelProps & { onClose: () => void }) {
  const { restaurantMode, shell, onClose } = props;
  const [before] = useState(() => readCatalogView(props.store));
  const [view, setView] = useState(before);
  const [hasOwnCovers, setOwnCovers] = useState(false);
  const change = (patch: Partial<CatalogView>) => setView((shown) => ({ ...shown, ...patch }));
  return (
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
      <OpeningViewChoice
        showsCategoriesFirst={view.catalogShowCategoriesFirst}
        onChange={(catalogShowCategoriesFirst) => change({ catalogShowCategoriesFirst })}
        restaurantMode={restaurantMode}
        menuHint="El menú abre primero con sus categorías."
      />
      <QuorviCheckbox
        label={
          restaurantMode ? "Mostrar platos y bebidas sin categoría" : "Mostrar productos sin categoria en el catalogo"
        }
        checked={view.catalogShowUncategorized}
        onChange={({ target }) => change({ catalogShowUncategorized: target.checked })}
      />
      {view.catalogShowCategoriesFirst && (
        <CategoriesWithCovers
          categories={view.catalogCategories}
          change={(catalogCategories) => change({ catalogCategories })}
          inventory={props.inventory}
          restaurantMode={restaurantMode}
          showNotification={shell.showNotification}
          hasOwnCovers={hasOwnCovers}
          setOwnCovers={setOwnCovers}
          coverEditor={coverEditor}
        />
      )}
    </SavingFormDialog>
  );
}
