import { useState } from "react";
import { keepDeviceChoice, readDeviceChoice } from "../../services/deviceChoices";
import type { NavTab } from "../../settings/tabIds";
import { type DeviceScope, useDeviceScope } from "../../state/deviceScope";
import { keepHiddenEntries, orderMenuItems, parseMenuOrder } from "./menuOrder";

const MENU_ORDER = "quorvi-menu-order";

const readOrder = (scope: DeviceScope) => ({
  owner: `${scope.identity}:${scope.storeId}`,
  ids: parseMenuOrder(readDeviceChoice(MENU_ORDER, scope)),
});

/** The side menu as this person has arranged it. Administration has a place of its own, at the foot of the column. */
export function useMenuOrder(items: readonly NavTab[]) {
  const scope = useDeviceScope();
  const [saved, setSaved] = useState(() => readOrder(scope));
  if (saved.owner !== `${scope.identity}:${scope.storeId}`) setSaved(readOrder(scope));

  /** Stores the order. If the device refuses, it lasts until the page is loaded again. */
  const persistMenuOrder = (order: readonly string[]) => {
    const ids = keepHiddenEntries(order, saved.ids, items);
    setSaved({ ...saved, ids });
    keepDeviceChoice(MENU_ORDER, scope, JSON.stringify(ids));
  };
  return {
    orderedPrimaryMenuItems: orderMenuItems(items, saved.ids).filter(({ id }) => id !== "admin"),
    adminMenuItem: items.find(({ id }) => id === "admin"),
    persistMenuOrder,
  };
}
