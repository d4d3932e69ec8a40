import { useEffect, useState } from "react";
import { readStored, writeStored } from "../../../core/runtime/deviceStorage";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { useFilterSwipeNavigation } from "../../../ui/gestures/useFilterSwipeNavigation";
import { useReorderableFilterBar } from "../../../ui/gestures/useReorderableFilterBar";
import { type CustomOrderChip, type CustomOrderStatusFilter, isValidCustomOrderFilter } from "./customOrderFilters";

export const FILTER_LIST = "custom-order-status-filters";

interface CustomOrderFilterOptions {
  chips: CustomOrderChip[];
  /** False while orders may still be loaded that bring a chip of their own. */
  isListKnown: boolean;
  activeStoreId: string;
  profileId: string;
  /** The filter that was chosen when somebody left the page for an order. */
  restored: CustomOrderStatusFilter | undefined;
  showNotification: ShowNotification;
}

const WEEK_MS = 604_800_000;

/** The chosen filter, by its chip or by a swipe over the list, and the order that the person gives the chips. Both stay. */
export function useCustomOrderFilter(options: CustomOrderFilterOptions) {
  const { chips, isListKnown, activeStoreId: storeId, profileId, restored, showNotification } = options;
  const storageKey = buildCustomOrderFilterStorageKey(storeId, profileId);
  const [chosen, setChosen] = useState(() => ({
    id: [restored, readStored(storageKey)].find(isValidCustomOrderFilter) ?? "active",
    historySince: Date.now() - WEEK_MS,
  }));
  const { orderedItems, isReorderMode, getItemProps } = useReorderableFilterBar({
    items: chips,
    listId: FILTER_LIST,
    storageKey: `quorvi-filter-order:custom-orders:${storeId || "local"}:${profileId || "default"}`,
    onModeChange(isOn) {
      if (isOn) showNotification("Modo ordenar filtros activo. Arrastra y toca Listo al terminar.");
    },
  });
  const select = (id: string) => {
    if (isValidCustomOrderFilter(id)) setChosen({ id, historySince: Date.now() - WEEK_MS });
  };
  // The last order in a status that the store has dropped can leave it.
  const activeId = chips.some(({ id }) => id === chosen.id) ? chosen.id : "active";
  useEffect(() => {
    if (isListKnown) writeStored(storageKey, activeId);
  }, [isListKnown, storageKey, activeId]);
  const swipe = useFilterSwipeNavigation({
    listId: FILTER_LIST,
    items: orderedItems.map(({ id }) => id),
    activeId,
    disabled: isReorderMode || orderedItems.length < 2,
    onSelect: select,
  });
  return {
    chips: orderedItems,
    activeId,
    historySince: chosen.historySince,
    select,
    isReorderMode,
    getItemProps,
    swipe,
  };
}

export type CustomOrderFilter = ReturnType<typeof useCustomOrderFilter>;

function buildCustomOrderFilterStorageKey(storeId: string, profileId: string): string {
  const scope = [storeId.trim() || "local", profileId.trim() || "default"].map(encodeURIComponent).join(":");
  return `quorvi-custom-orders:last-status-filter:${scope}`;
}
