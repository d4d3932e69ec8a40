import { useEffect, useState } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { workInSlices } from "../../core/runtime/slices";
import type { StoreGoods } from "../../store-settings/settingsSection";
import { buildCatalogFeedBaseRows } from "./feedProducts";
import type { FeedBaseRow } from "./feedRows";

/**
 * What the feeds say of the store as it is saved: so nothing that is typed in the settings walks through its products and
 * sales. Undefined while nobody needs them, and until they are worked out.
 */
export function useFeedRows(
  { store, goods }: { store: StoreRecord; goods: Pick<StoreGoods, "products" | "sales"> },
  isNeeded: boolean,
): readonly FeedBaseRow[] | undefined {
  const [rows, setRows] = useState<readonly FeedBaseRow[]>();
  const { products, sales } = goods;
  useEffect(() => {
    if (!isNeeded) return;
    return workInSlices(buildCatalogFeedBaseRows({ store, ownerUid: getAccountDataOwner(), products, sales }), setRows);
  }, [isNeeded, store, products, sales]);
  return isNeeded ? rows : undefined;
}
