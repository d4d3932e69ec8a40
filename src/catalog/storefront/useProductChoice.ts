/*
 * Keeps one state record tagged with the product it belongs to, and checks that tag on each
 * render. The handlers merge their changes into the record and leave the tag alone, so only
 * another product id starts a new choice.
 */
import { useState } from "react";
import { findProductVariant } from "../../goods/menu/productPrices";
import { collectProductImageUrls } from "../../goods/model/productImages";
import { beginSelection } from "./products/detail/productChoice";
import type { ProductDetailProps, ProductSelection, StorefrontProduct } from "./storefrontProps";

type Choice = Pick<
  ProductDetailProps,
  "selection" | "photoIndex" | "onMovePhoto" | "onPhotoIndexChange" | "onVariantChange" | "onAddonToggle"
>;

interface ChoiceState {
  productId: string;
  selection: ProductSelection;
  photoIndex: number;
}

/**
 * Holds what a buyer has chosen of the open product, and which of its photos they see. For another product the choice
 * starts anew, or with what lies in the cart.
 */
export function useProductChoice(product: StorefrontProduct | null, inCart?: ProductSelection): Choice {
  const [state, setState] = useState<ChoiceState>(() => beginChoice(product, inCart));
  // A different `inCart` for the same product id doesn't reset the choice.
  const isCurrent = state.productId === (product?.id ?? "");
  const shown = isCurrent ? state : beginChoice(product, inCart);
  // Setting state while rendering ends after one repeat, because `beginChoice` stores the very id
  // compared above.
  if (!isCurrent) setState(shown);

  const { selection, photoIndex } = shown;
  const change = (changes: Partial<ChoiceState>) => setState((current) => ({ ...current, ...changes }));
  return {
    selection,
    photoIndex,
    onMovePhoto(step) {
      if (!product) return;
      const { length } = collectProductImageUrls(product, findProductVariant(product, selection.variantId));
      // Adding `length` keeps a step back from going negative: of 3 photos, 0 - 1 + 3 gives 2.
      if (length > 0) change({ photoIndex: (photoIndex + step + length) % length });
    },
    onPhotoIndexChange: (index) => change({ photoIndex: index }),
    onVariantChange: (variantId) => change({ selection: { ...selection, variantId }, photoIndex: 0 }),
    onAddonToggle(addonKey, isChosen) {
      const others = selection.addonIds.filter((key) => key !== addonKey);
      // Without multiple addons, choosing "b" after "a" leaves only "b"; otherwise both stay.
      const kept = isChosen && !product?.allowMultipleAddons ? [] : others;
      change({ selection: { ...selection, addonIds: isChosen ? [...kept, addonKey] : others } });
    },
  };
}

function beginChoice(product: StorefrontProduct | null, inCart?: ProductSelection): ChoiceState {
  return { productId: product?.id ?? "", selection: inCart ?? beginSelection(product), photoIndex: 0 };
}
