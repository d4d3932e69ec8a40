import { type ComponentProps, useState } from "react";
import { useCatalogImageEditor } from "../../../admin/appearance/useCatalogImageEditor";
import { LogoEditorModal, type LogoEditorModalProps } from "../../../ui/images/LogoEditorModal";
import { CatalogCategoriesManager } from "./CatalogCategoriesManager";

interface CategoriesWithCoversProps
  extends Pick<ComponentProps<typeof CatalogCategoriesManager>, "categories" | "change" | "inventory"> {
  restaurantMode: boolean;
  showNotification: (message: string, type?: "success" | "error") => void;
  /** What the editor of covers says and makes, where that isn't what it is for the catalog's other pictures. */
  coverEditor?: Partial<LogoEditorModalProps>;
}

/** The catalog's categories, and the editor that adjusts their covers. */
export function CategoriesWithCovers({ showNotification, coverEditor, ...manager }: CategoriesWithCoversProps) {
  const { categories, change } = manager;
  const [hasOwnCovers, setHasOwnCovers] = useState(false);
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
        onToggleCustomCovers={() => setHasOwnCovers(!hasOwnCovers)}
        onCatalogImageUpload={covers.openCatalogImageEditor}
        onCatalogCategoryImageEdit={covers.editCatalogCategoryImage}
      />
      <LogoEditorModal {...covers.editor} allowBackgroundControls={false} {...coverEditor} />
    </>
  );
}
