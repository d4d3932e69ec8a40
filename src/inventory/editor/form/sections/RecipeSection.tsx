import { Suspense, useMemo, useState } from "react";
import { COOKED_BY_MENU, isCookedByMenu } from "../../../../goods/menu/dishRecipe";
import { isComponentGroupItem } from "../../../../goods/model/itemKinds";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { lazyWindow } from "../../../../ui/modal/lazyWindow";
import { RecipeDialog } from "../../dialogs/RecipeDialog";
import type { SectionProps } from "../../editorState";
import type { ProductEditor } from "../../productEditor";
import type { FormStore } from "../formStore";
import type { ProductFormTexts } from "../formTexts";
import { describeRecipe } from "../stockSource";

const RestaurantIngredientQuickCreateModal = lazyWindow(
  () => import("../../dialogs/RestaurantIngredientQuickCreateModal"),
);

interface RecipeSectionProps
  extends SectionProps,
    Pick<ProductEditor, "showRecipe" | "createComponentGroup" | "createSupplyGroup"> {
  /** The id of the edited product. Missing for a new one. */
  productId?: string;
  isOpen: boolean;
  texts: ProductFormTexts["recipe"];
  store: FormStore;
}

/** Edits the recipe of a product that has no stock of its own, because it is made of components when it is sold. */
export function RecipeSection(props: RecipeSectionProps) {
  const { form, change, isOpen, texts, store, showRecipe, createComponentGroup, createSupplyGroup } = props;
  const { restaurantMode, inventory, canEdit } = store;
  const [isCreating, setIsCreating] = useState(false);
  const hasGroups = useMemo(() => inventory.some(isComponentGroupItem), [inventory]);
  const open = () => (restaurantMode && !hasGroups ? setIsCreating(true) : showRecipe(true));
  const dish = { id: props.productId ?? "", name: "", componentStockEnabled: form.componentStockEnabled };
  const ownStatus = form.componentStockEnabled ? describeRecipe(form, inventory) : texts.none;
  const status = isCookedByMenu(dish, { restaurant: store.restaurant, inventory }) ? COOKED_BY_MENU : ownStatus;
  return (
    <div className="flex items-center justify-between gap-3 border-line border-t px-3 py-2">
      <div className="min-w-0">
        <p className="font-medium">{texts.title}</p>
        <p className="text-muted text-small">{texts.description}</p>
        <p className="text-small tabular-nums">{hasGroups ? status : texts.noGroups}</p>
      </div>
      <QuorviSecondaryButton onClick={open} className="shrink-0">
        Configurar
      </QuorviSecondaryButton>
      {isOpen && (
        <RecipeDialog
          form={form}
          change={change}
          store={store}
          createGroup={canEdit ? () => createComponentGroup() : undefined}
          onClose={() => showRecipe(false)}
        />
      )}
      {isCreating && (
        <Suspense>
          <RestaurantIngredientQuickCreateModal onCreate={createSupplyGroup} onClose={() => setIsCreating(false)} />
        </Suspense>
      )}
    </div>
  );
}
