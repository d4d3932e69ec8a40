/*
 * Lays out the sections of the product form and decides which of them appear. Price, stock and
 * category come first, then codes and supplier, and the rarer options share one bordered list at
 * the end. Sections read the same form and report partial changes through the same function, so a
 * field changed in one is seen by the others on the next render. Restaurant mode leaves out codes,
 * suppliers, the internal QR and the shop options.
 */
import { useMemo } from "react";
import { normalizeCatalogCategories } from "../../../goods/model/catalogCategories";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getForeignCategoryName } from "../buildProduct";
import type { SectionProps } from "../editorState";
import type { ProductEditor } from "../productEditor";
import type { FormStore } from "./formStore";
import type { ProductFormTexts } from "./formTexts";
import { AttributesSection } from "./sections/AttributesSection";
import { CategorySection, SubcategorySection } from "./sections/CategorySection";
import { CodeSection } from "./sections/CodeSection";
import { DescriptionSection } from "./sections/DescriptionSection";
import { InternalQrSection } from "./sections/InternalQrSection";
import { MadeToOrderSection } from "./sections/MadeToOrderSection";
import { MeasuresSection } from "./sections/MeasuresSection";
import { NewUnitsNote } from "./sections/NewUnitsNote";
import { PartsSection } from "./sections/PartsSection";
import { PriceSection } from "./sections/PriceSection";
import { RecipeSection } from "./sections/RecipeSection";
import { StockSection } from "./sections/StockSection";
import { SupplierSection } from "./sections/SupplierSection";
import { WeightPricingSection } from "./sections/WeightPricingSection";
import { WholesaleSection } from "./sections/WholesaleSection";

interface ProductSectionsProps extends SectionProps, SectionActions {
  /** The stored product. Null for a new one. */
  opened: InventoryProduct | null;
  texts: ProductFormTexts;
  /**
   * Supplies the store's settings and lists as well as the function for notifications. The
   * sections take from it what they need, while the values being edited stay in the form.
   */
  store: FormStore;
  /**
   * Held in the editor's state rather than in the section, because the reducer opens the recipe
   * too: after a group is added to the product, and on return from making a group.
   */
  isRecipeOpen: boolean;
}

/** The actions of the editor that the sections use. */
export type SectionActions = Pick<
  ProductEditor,
  | "openProduct"
  | "askToOpen"
  | "createCategory"
  | "createSupplier"
  | "showRecipe"
  | "createComponentGroup"
  | "createSupplyGroup"
>;

/** Shows the fields that every product has first. Those that few products need open at the end. */
export function ProductSections(props: ProductSectionsProps) {
  // createCategory and createSupplier can be absent. Without createCategory, the hint about having
  // no categories is left out, since the user could not act on it. Without createSupplier, the
  // supplier section appears only if there are suppliers to choose from.
  const { form, change, opened, texts, store, openProduct, askToOpen, createCategory, createSupplier } = props;
  const { restaurantMode, inventory, catalogCategories, suppliers } = store;
  // Spread into the sections as the two props that they share. A section's change carries only its
  // own fields, which the reducer merges over the rest of the form.
  const section = { form, change };
  // Normalizes again only when the store passes a different list, not at each keystroke in the
  // form. The result feeds both the category field and the check for an empty list, so the two
  // agree.
  const categories = useMemo(() => normalizeCatalogCategories(catalogCategories), [catalogCategories]);
  return (
    <>
      <div className="quorvi-field-row grid grid-cols-2 gap-x-3 gap-y-4">
        <PriceSection {...section} priceLabel={texts.price} opened={opened} />
        <StockSection {...section} texts={texts} opened={opened} inventory={inventory} />
        <CategorySection
          {...section}
          texts={texts}
          categories={categories}
          foreignName={getForeignCategoryName(form.categoryId, opened)}
          createCategory={createCategory}
        />
        <NewUnitsNote form={form} opened={opened} />
        {createCategory && categories.length === 0 && (
          <p className="-mt-2 col-span-2 text-muted text-small">{texts.noCategories}</p>
        )}
      </div>
      <SubcategorySection {...section} texts={texts.subcategory} inventory={inventory} />
      {!restaurantMode && (
        <>
          <CodeSection {...section} opened={opened} store={store} openProduct={openProduct} askToOpen={askToOpen} />
          {(suppliers.length > 0 || createSupplier) && (
            <SupplierSection {...section} suppliers={suppliers} createSupplier={createSupplier} />
          )}
        </>
      )}
      <PartsSection {...section} opened={opened} texts={texts.parts} store={store} />
      <div className="rounded-card border border-line">
        <DescriptionSection {...section} title={texts.description} />
        <AttributesSection {...section} texts={texts.attributes} inventory={inventory} />
        {!restaurantMode && <InternalQrSection {...section} productId={opened?.id} store={store} />}
        <RecipeSection
          {...section}
          productId={opened?.id}
          isOpen={props.isRecipeOpen}
          texts={texts.recipe}
          store={store}
          showRecipe={props.showRecipe}
          createComponentGroup={props.createComponentGroup}
          createSupplyGroup={props.createSupplyGroup}
        />
        {!restaurantMode && <ShopOptions {...section} store={store} />}
      </div>
    </>
  );
}

/** Shows the options that the store offers, and those that a product still has from earlier. */
function ShopOptions({ form, change, store }: SectionProps & { store: FormStore }) {
  // Weight pricing and made to order look at the form as well as the store. If the store has
  // turned off sales by weight but the product still has weightPricingEnabled, the section stays
  // visible so that its values can be seen and changed. The check uses the form being edited, not
  // the stored record, so it follows a change at once.
  const section = { form, change };
  return (
    <>
      {(store.weightSalesEnabled || form.weightPricingEnabled) && <WeightPricingSection {...section} />}
      {store.wholesaleSalesEnabled && (
        <WholesaleSection
          {...section}
          settings={store.wholesaleSettings}
          savePricing={store.saveWholesalePricing}
          showNotification={store.showNotification}
        />
      )}
      {(store.madeToOrderSalesEnabled || form.madeToOrder) && (
        <MadeToOrderSection {...section} showNotification={store.showNotification} />
      )}
      <MeasuresSection {...section} />
    </>
  );
}
