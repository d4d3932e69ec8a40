import { useEffect, useState } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { workInSlices } from "../../core/runtime/slices";
import type { StoreGoods } from "../../store-settings/settingsSection";
import { withOwnLinks } from "../buyerLinks";
import { buildCatalogFeedBaseRows, type KnownFeedRows } from "./feedProducts";
import type { FeedBaseRow } from "./feedRows";

/**
 * Calculates the feeds' rows for the store as it is saved, so that typing in the settings doesn't repeat the
 * calculation. Undefined while nobody needs the rows, and until they are ready. After a sale, only the rows of the sold
 * products are calculated again.
 */
export function useFeedRows(
  { store, goods }: { store: StoreRecord; goods: Pick<StoreGoods, "products" | "sales"> },
  isNeeded: boolean,
): readonly FeedBaseRow[] | undefined {
  const [rows, setRows] = useState<readonly FeedBaseRow[]>();
  const [knownRows] = useState<KnownFeedRows>(() => new WeakMap());
  const { products, sales } = goods;
  useEffect(() => {
    if (!isNeeded) return;
    const source = { store: withOwnLinks(store), ownerUid: getAccountDataOwner(), products, sales, knownRows };
    return workInSlices(buildCatalogFeedBaseRows(source), setRows);
  }, [isNeeded, store, products, sales, knownRows]);
  return isNeeded ? rows : undefined;
}
