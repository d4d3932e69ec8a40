import { canSellWithoutStock } from "../../../core/rules/productCodes";
import { UNLIMITED_STOCK } from "../../../goods/stock/availableStock";
import RestaurantTableOrderFlow from "../../../restaurant/guest/RestaurantTableOrderFlow";
import { normalizeTableOrderItems } from "../../../restaurant/guest/tableOrderItems";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { GoneRow } from "../cart/CartRow";
import type { CatalogCartLine } from "../cart/catalogCartLine";
import { awaitGoods } from "../cart/goodsLack";
import type { OrderWindowsProps } from "../cart/orderWindowsProps";
import { storefrontAccentButtonStyle } from "../merchandising/accentButtonStyle";
import type { TableVisit } from "./tableVisit";

interface TableOrderWindowProps
  extends Pick<OrderWindowsProps, "cart" | "steps" | "themeStyle" | "learnLack" | "onClose"> {
  visit: TableVisit;
  tableLabel: string;
}

/** Shows what a guest at a table has chosen, and sends it to the kitchen. */
export default function TableOrderWindow(props: TableOrderWindowProps) {
  const { visit, cart, steps, tableLabel, themeStyle, learnLack, onClose } = props;
  const { sharedDishes } = cart;
  const dishes = cart.lines.map((line) => ({
    ...line,
    stock: canSellWithoutStock(line) ? UNLIMITED_STOCK : line.stock,
    sharedItem: sharedDishes.includes(line.cartKey),
  }));
  const toggleShared = ({ cartKey }: CatalogCartLine) => {
    const others = sharedDishes.filter((key) => key !== cartKey);
    cart.shareDishes(others.length < sharedDishes.length ? others : [...sharedDishes, cartKey]);
  };
  return (
    <QuorviModal
      isOpen
      hasAddress
      onClose={onClose}
      title="Pedido"
      maxWidth="sm:max-w-md"
      allowTouchScroll
      overlayClassName="quorvi-public-catalog-modal"
      panelStyle={themeStyle}
    >
      <ul className="flex flex-col empty:hidden">
        {cart.gone.map((wish) => (
          <GoneRow key={wish.cartKey} wish={wish} onRemove={() => cart.setQuantity(wish.cartKey, 0)} />
        ))}
      </ul>
      <RestaurantTableOrderFlow
        tableLabel={tableLabel}
        themeStyle={themeStyle}
        items={dishes}
        actionStyle={storefrontAccentButtonStyle}
        sessionContext={visit.getSession()}
        hasLeft={visit.hasLeft()}
        check={visit.getCheck()}
        onCheckChange={visit.keepCheck}
        onOpenItem={steps.openCartLine}
        onSetItemQuantity={({ cartKey }, quantity) => cart.setQuantity(cartKey, quantity)}
        onToggleSharedItem={toggleShared}
        onFinalize={(choice) =>
          awaitGoods(visit.finalize({ ...choice, items: normalizeTableOrderItems(choice.items) }), learnLack)
        }
        onRefreshSession={visit.refresh}
        onCreateOrder={visit.createOrder}
        onWithdraw={visit.withdraw}
        onLeave={visit.leave}
        onServiceRequest={visit.requestService}
        onStartNewRound={() => {
          visit.startNewRound();
          cart.clear();
        }}
      />
    </QuorviModal>
  );
}
