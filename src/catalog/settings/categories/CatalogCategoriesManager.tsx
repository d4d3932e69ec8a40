/*
 * Renders the editor for the categories: the choice between automatic and manual covers, a button
 * that adds a category, and cards that can be reordered. Each edit makes a new list with a
 * function from `categoryEdits` and hands it to `change`, and the containing component passes the
 * current list back in. Cover images go through callbacks of their own. The only state kept here
 * is the id of the category that was added last.
 */
import { Plus } from "lucide-react";
import { type ChangeEvent, useMemo, useState } from "react";
import type { CatalogCategory } from "../../../goods/model/catalogCategories";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { useTouchReorder } from "../../../ui/gestures/useTouchReorder";
import { CategoryCard } from "./CategoryCard";
import { collectCategoryCoverImages, groupPhotosByCategory } from "./categoryCovers";
import { addCategory, moveCategory, removeCategory, updateCategory } from "./categoryEdits";

interface CatalogCategoriesManagerProps {
  /** The categories, as they were read from the store's record. */
  categories: CatalogCategory[];
  /**
   * Receives the whole next list, not just the category that changed.
   */
  change: (categories: CatalogCategory[]) => void;
  inventory: readonly InventoryProduct[];
  /** True when covers are chosen by hand, and not made of the products' photos. */
  customCoversEnabled: boolean;
  onToggleCustomCovers: () => void;
  restaurantMode: boolean;
  /**
   * The target tells which category the picture is for: the id "c1" gives "catalogCategory:c1".
   */
  onCatalogImageUpload: (event: ChangeEvent<HTMLInputElement>, target: `catalogCategory:${string}`) => void;
  onCatalogCategoryImageEdit: (category: CatalogCategory) => void;
}

/**
 * Both the reorder hook and the list's scroll attribute take this id, so they have to keep using
 * the same one.
 */
const LIST_ID = "catalog-category-view-settings";

/** The editor for a catalog's categories. The component that contains it saves them. */
export function CatalogCategoriesManager(props: CatalogCategoriesManagerProps) {
  const { categories, change, inventory, customCoversEnabled, restaurantMode } = props;
  const texts = restaurantMode ? restaurantTexts : shopTexts;
  // Grouped once for all cards and again only when the inventory changes, so that editing a
  // category doesn't go through all products.
  const photos = useMemo(() => groupPhotosByCategory(inventory), [inventory]);
  // Marks one card as new until another category is added. If that category is removed, the id
  // simply matches no card.
  const [addedId, setAddedId] = useState("");
  const add = () => {
    // `categories` is still the old list at this point, so the id is read from the new one. This
    // relies on `addCategory` putting the new category at the end: with three categories before,
    // `at(-1)` is the fourth.
    const added = addCategory(categories);
    change(added);
    setAddedId(added.at(-1)?.id ?? "");
  };
  const { getItemProps, getHandleProps } = useTouchReorder({
    listId: LIST_ID,
    deferMoveUntilRelease: true,
    // Moves name categories by id and not by position. The ids also serve as React keys and select
    // the category to update or remove, so they must be unique within the list.
    onMove: (id, targetId) => change(moveCategory(categories, id, targetId)),
  });
  // The handlers below start from the `categories` of this render. If two of them ran before the
  // next render, the second list would replace the first and its edit would be lost.
  return (
    <div className="flex flex-col gap-4">
      <section className="flex flex-col gap-3 rounded-card border border-line bg-surface-2 p-4">
        <div>
          <h3 className="font-semibold">Portadas automaticas por categoria</h3>
          <p className="text-muted text-small">{texts.covers}</p>
        </div>
        <QuorviSecondaryButton
          aria-pressed={customCoversEnabled}
          onClick={props.onToggleCustomCovers}
          className="self-start"
        >
          {customCoversEnabled ? "Portadas manuales activas" : "Habilitar portadas manuales"}
        </QuorviSecondaryButton>
      </section>
      <div className="flex flex-wrap items-center justify-between gap-3">
        <div className="min-w-0 flex-[1_1_14rem]">
          <h3 className="font-semibold">Categorias visibles</h3>
          <p className="text-muted text-small">{customCoversEnabled ? texts.withOwnCovers : texts.withCollages}</p>
        </div>
        <QuorviSecondaryButton icon={Plus} onClick={add}>
          Crear categoria
        </QuorviSecondaryButton>
      </div>
      {categories.length === 0 && <EmptyPlace text={texts.empty} />}
      <ul data-quorvi-reorder-scroll={LIST_ID} className="grid gap-3 md:grid-cols-2">
        {categories.map((category, place) => (
          <li key={category.id} {...getItemProps(category.id)}>
            <CategoryCard
              category={category}
              place={place}
              photos={collectCategoryCoverImages(photos, category)}
              isNew={category.id === addedId}
              hasOwnCover={customCoversEnabled}
              handleProps={getHandleProps(category.id)}
              update={(patch) => change(updateCategory(categories, category.id, patch))}
              remove={() => change(removeCategory(categories, category.id))}
              uploadCover={(event) => props.onCatalogImageUpload(event, `catalogCategory:${category.id}`)}
              editCover={() => props.onCatalogCategoryImageEdit(category)}
            />
          </li>
        ))}
      </ul>
    </div>
  );
}

/**
 * The component reads these texts only when it renders, by which time the module has been
 * evaluated, so they can stand below it.
 */
const shopTexts = {
  covers:
    "Este catalogo usa miniaturas en collage de forma predeterminada. Si quieres elegir las portadas por cada categoria, habilita esta funcion.",
  withOwnCovers: "Ordena, activa, oculta o personaliza portadas sin borrar productos.",
  withCollages: "Ordena, activa u oculta categorias. Las portadas se generan automaticamente con productos.",
  empty: "Aun no hay categorias. El catalogo seguira mostrando productos directamente.",
};

/**
 * Typed after the shop's texts, so a text that is added to or missing from only one of the two
 * fails to compile.
 */
const restaurantTexts: typeof shopTexts = {
  covers:
    "El menú usa miniaturas en collage de forma predeterminada. Si quieres elegir la portada de cada categoría, habilita esta función.",
  withOwnCovers: "Ordena, activa, oculta o personaliza portadas sin borrar platos ni bebidas.",
  withCollages: "Ordena, activa u oculta categorías. Las portadas se generan con los platos y bebidas publicados.",
  empty: "Aún no hay categorías. El menú seguirá mostrando platos y bebidas directamente.",
};
