import { ProductTrendsTab } from "../../../inventory/trends/ProductTrendsTab";
import { openTab } from "../../actions/selectTab";
import { useIsListKnown } from "../../loading/useIsListKnown";
import { useWholeList } from "../../loading/wholeLists";
import { useCollections } from "../../state/collections";
import { useOpenStore } from "../../state/openStore";
import { getStoreProducts } from "../../state/storeProducts";
import { getStoreSales } from "../../state/storeRecords";

export default function TrendsTab() {
  const { store, flags } = useOpenStore();
  // With a key of its own, another store begins with the current month.
  return store && <StoreTrends key={store.id} storeId={store.id} restaurantMode={flags.restaurantMode} />;
}

function StoreTrends({ storeId, restaurantMode }: { storeId: string; restaurantMode: boolean }) {
  const inventory = useCollections((collections) => getStoreProducts(collections, storeId));
  const storeSales = useCollections((collections) => getStoreSales(collections.sales, storeId));
  const areProductsKnown = useIsListKnown("inventory", storeId, inventory.length > 0);
  const salesOnDevice = useWholeList("sales", storeId);
  return (
    <ProductTrendsTab
      activeInventory={inventory}
      storeSales={storeSales}
      salesOnDevice={areProductsKnown && salesOnDevice !== "arriving" ? salesOnDevice : "reading"}
      restaurantMode={restaurantMode}
      onBack={openInventory}
    />
  );
}

const openInventory = () => openTab("inventory");
