import type { ComponentProps } from "react";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { LogoEditorModal, type LogoEditorModalProps } from "../../../ui/images/LogoEditorModal";
import { useCatalogImageEditor } from "../useCatalogImageEditor";
import { CatalogCategoriesManager } from "./CatalogCategoriesManager";

interface CategoriesWithCoversProps
  extends Pick<
    ComponentProps<typeof CatalogCategoriesManager>,
    "categories" | "change" | "inventory" | "restaurantMode"
  > {
  /** True when covers are chosen by hand. The parent keeps this value while the catalog is edited. */
  hasOwnCovers: boolean;
  setOwnCovers: (hasOwnCovers: boolean) => void;
  showNotification: ShowNotification;
  /** Texts and limits of the cover editor that differ from those for the catalog's other pictures. */
  coverEditor?: Partial<LogoEditorModalProps>;
}

/** The catalog's categories, with the editor for their covers. */
export function CategoriesWithCovers(props: CategoriesWithCoversProps) {
  const { hasOwnCovers, setOwnCovers, showNotification, coverEditor, ...manager } = props;
  const { categories, change } = manager;
  const covers = useCatalogImageEditor({
    values: { catalogCategories: categories },
    change: ({ catalogCategories = categories }) => change(catalogCategories),
    showNotification,
    failure: "No se pudo procesar la portada de categoria.",
  });
  return (
    <>
      <CatalogCategoriesManager
        {...manager}
        customCoversEnabled={hasOwnCovers}
        onToggleCustomCovers={() => setOwnCovers(!hasOwnCovers)}
        onCatalogImageUpload={covers.openCatalogImageEditor}
        onCatalogCategoryImageEdit={covers.editCatalogCategoryImage}
      />
      <LogoEditorModal {...covers.editor} allowBackgroundControls={false} {...coverEditor} />
    </>
  );
}
