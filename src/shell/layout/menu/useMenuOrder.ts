import { useMemo, useState } from "react";
import { writeStored } from "../../../core/runtime/deviceStorage";
import type { NavTab } from "../../settings/tabIds";
import { getMenuOrderKey, keepHiddenEntries, type MenuOwner, orderMenuItems, readMenuOrder } from "./menuOrder";

/** The side menu as this person has arranged it. Administration has its own place, at the foot of the column. */
export function useMenuOrder(items: readonly NavTab[], owner: MenuOwner) {
  const key = getMenuOrderKey(owner.identity, owner.storeId);
  const [saved, setSaved] = useState(() => ({ key, order: readMenuOrder(owner) }));
  if (saved.key !== key) setSaved({ key, order: readMenuOrder(owner) });

  const orderedPrimaryMenuItems = useMemo(
    () => orderMenuItems(items, saved.order).filter(({ id }) => id !== "admin"),
    [items, saved.order],
  );
  /** Where the device refuses to keep it, it lasts until the page is loaded again. */
  const persistMenuOrder = (ids: readonly string[]) => {
    const order = keepHiddenEntries(ids, saved.order, items);
    setSaved({ key, order });
    writeStored(key, JSON.stringify(order));
  };
  return {
    orderedPrimaryMenuItems,
    adminMenuItem: items.find(({ id }) => id === "admin"),
    persistMenuOrder,
  };
}
