/*
 * Joins two ways of choosing a category, chips and swipes, into one state. The order of the chips
 * comes from the reorderable bar, and the swipe follows that same order, so both agree on which
 * category is next. FILTER_LIST is the list id that both gestures share.
 */
import { useState } from "react";
import type { ShowNotification } from "../../ui/feedback/notification";
import { useFilterSwipeNavigation } from "../../ui/gestures/useFilterSwipeNavigation";
import { useReorderableFilterBar } from "../../ui/gestures/useReorderableFilterBar";

export const ALL_CATEGORIES = "__all__";
export const FILTER_LIST = "inventory-category-filters";

interface CategoryFilterOptions {
  categories: readonly { id: string; name: string }[];
  storeId: string;
  profileId: string;
  showNotification: ShowNotification;
}

/**
 * Keeps the category that was chosen with a chip or with a swipe over the list, and the person's order of the chips.
 */
export function useCategoryFilter({ categories, storeId, profileId, showNotification }: CategoryFilterOptions) {
  // The choice is kept even while its category is missing. Only activeId falls back to all
  // categories, so a category that comes back is active again.
  const [chosenId, chooseCategory] = useState(ALL_CATEGORIES);
  const { orderedItems, isReorderMode, getItemProps } = useReorderableFilterBar({
    items: [...categories],
    listId: FILTER_LIST,
    storageKey: `quorvi-filter-order:inventory:${storeId || "local"}:${profileId || "default"}`,
    onModeChange(isOn) {
      if (isOn) showNotification("Modo ordenar categorias activo. Arrastra y toca Listo al terminar.");
    },
  });
  // Another device can delete the chosen category.
  const activeId = orderedItems.some(({ id }) => id === chosenId) ? chosenId : ALL_CATEGORIES;
  // The entry for all categories comes first and isn't part of the reorderable items. Swiping is
  // off while chips are being dragged into order.
  const swipe = useFilterSwipeNavigation({
    listId: FILTER_LIST,
    items: [ALL_CATEGORIES, ...orderedItems.map(({ id }) => id)],
    activeId,
    disabled: isReorderMode,
    onSelect: chooseCategory,
  });
  return { categories: orderedItems, activeId, chooseCategory, isReorderMode, getItemProps, swipe };
}

export type CategoryFilter = ReturnType<typeof useCategoryFilter>;
