import { useMemo } from "react";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { dropClosedOrderMoney } from "../../../core/rules/closedBooks";
import { ProductTrendsTab } from "../../../inventory/trends/ProductTrendsTab";
import { isOnItsWay } from "../../../ui/EmptyList";
import { openTab } from "../../actions/selectTab";
import { useShownList, useWholeList } from "../../loading/wholeLists";
import { useCollections } from "../../state/collections";
import { useOpenStore } from "../../state/openStore";
import { getStoreProducts } from "../../state/storeProducts";
import { getStoreOrders, getStoreSales } from "../../state/storeRecords";

export default function TrendsTab() {
  const { store, flags } = useOpenStore();
  // With a key of its own, another store begins with the current month.
  return store && <StoreTrends key={store.id} store={store} restaurantMode={flags.restaurantMode} />;
}

function StoreTrends({ store, restaurantMode }: { store: StoreRecord; restaurantMode: boolean }) {
  const { id: storeId, financesClosedAt } = store;
  const inventory = useCollections((collections) => getStoreProducts(collections, storeId));
  const sales = useCollections((collections) => getStoreSales(collections.sales, storeId));
  const orders = useCollections((collections) => getStoreOrders(collections.orders, storeId));
  const sold = useMemo(
    () => ({ sales, orders: dropClosedOrderMoney(orders, financesClosedAt) }),
    [sales, orders, financesClosedAt],
  );
  const lists = [useShownList("inventory", storeId), useWholeList("sales", storeId), useWholeList("orders", storeId)];
  return (
    <ProductTrendsTab
      activeInventory={inventory}
      sold={sold}
      salesOnDevice={lists.some(isOnItsWay) ? "reading" : lists.includes("partial") ? "partial" : "whole"}
      restaurantMode={restaurantMode}
      onBack={openInventory}
    />
  );
}

const openInventory = () => openTab("inventory");
