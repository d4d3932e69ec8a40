/*
 * Joins the count kept in a zustand store with the goods as they are at each render. Listed items,
 * counted items and earlier histories become the rows, and a ref carries the rows and the
 * surroundings to the actions. So the store and the actions stay the same objects, while the
 * actions read the values of the latest committed render.
 */
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useStore } from "zustand";
import { createCountActions } from "./countActions";
import { listCountedItems } from "./countedItems";
import { mapLastVerifications } from "./countHistory";
import { buildVerificationRows } from "./countRows";
import type { CountShell } from "./countShell";
import { createCountStore, keepCountSession } from "./countState";
import { type CountTexts, DEVICE_IS_FULL } from "./countTexts";

/** Provides the store's count, and everything that can be counted as it is now. */
export function useCount(surroundings: Omit<CountShell, "texts" | "rows">, texts: CountTexts) {
  const { storeId, selectedProfile, products, inventoryItems, restaurant } = surroundings;
  // Created on the first render only. A later change of storeId or selectedProfile doesn't replace
  // it.
  const [store] = useState(() => createCountStore(storeId, selectedProfile));
  const countedItems = useStore(store, ({ session }) => session.items);
  const histories = useStore(store, (state) => state.histories);
  const items = useMemo(
    () => listCountedItems({ products, inventoryItems, restaurant }),
    [products, inventoryItems, restaurant],
  );
  // The items keep their first order. A sale would otherwise move its product to the top while somebody is counting it.
  const [places] = useState(() => new Map(items.map(({ productId }, place) => [productId, place])));
  // An item that appears later has no place and gets -1, so it comes before the others. The sort
  // is stable, which keeps several new items in their listed order.
  const steadyItems = useMemo(
    () => items.toSorted((a, b) => (places.get(a.productId) ?? -1) - (places.get(b.productId) ?? -1)),
    [items, places],
  );
  const lastVerifications = useMemo(() => mapLastVerifications(histories), [histories]);
  const rows = useMemo(
    () => buildVerificationRows(steadyItems, { items: countedItems }, lastVerifications),
    [steadyItems, countedItems, lastVerifications],
  );

  const shell = useRef<CountShell>({ ...surroundings, texts, rows });
  // Has no dependencies, so it runs after every committed render.
  useLayoutEffect(() => {
    shell.current = { ...surroundings, texts, rows };
  });
  const [actions] = useState(() => createCountActions(store, () => shell.current));
  useEffect(() => keepCountSession(store, () => shell.current.showNotification(DEVICE_IS_FULL, "error")), [store]);
  return { store, actions, rows };
}
