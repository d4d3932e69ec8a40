import { Ban } from "lucide-react";
import { Suspense, useState } from "react";
import { readRawRestaurantSettings } from "../../../core/rules/restaurantMode";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { lazyWindow } from "../../../ui/modal/lazyWindow";
import { markDish } from "../../actions/restaurantOperations";
import { useCollections } from "../../state/collections";
import { useOpenStore } from "../../state/openStore";
import { getStoreProducts } from "../../state/storeProducts";

const Window = lazyWindow(() => import("../../../restaurant/menu/SoldOutWindow"));

/**
 * Shows how many dishes are sold out, and opens their list. It is drawn by itself, since each order moves the stock and
 * the board has enough to draw.
 */
export function SoldOutTool() {
  const { store } = useOpenStore();
  const storeId = store?.id ?? "";
  const count = useCollections(
    (collections) => getStoreProducts(collections, storeId).filter((dish) => dish.restaurantSoldOut === true).length,
  );
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <QuorviSecondaryButton icon={Ban} className="shrink-0" onClick={() => setOpen(true)}>
        Agotados{count > 0 && <span className="tabular-nums"> · {count}</span>}
      </QuorviSecondaryButton>
      {isOpen && (
        <Suspense fallback={null}>
          <OpenMenu onClose={() => setOpen(false)} />
        </Suspense>
      )}
    </>
  );
}

function OpenMenu({ onClose }: { onClose: () => void }) {
  const { store } = useOpenStore();
  const inventory = useCollections((collections) => getStoreProducts(collections, store?.id ?? ""));
  const restaurant = readRawRestaurantSettings(store);
  return <Window restaurant={restaurant} inventory={inventory} markDish={markDish} onClose={onClose} />;
}
