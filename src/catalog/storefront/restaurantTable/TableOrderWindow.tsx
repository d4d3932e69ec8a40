/*
 * Joins the cart of a guest at a table to the flow that orders from it. The cart supplies the
 * lines and the marks of shared dishes; the visit supplies the session, the check and the calls to
 * the restaurant. Finalizing needs both sides, so it is put together here: the chosen items go out
 * with their total, and a lack of goods or a change of prices is reported back to the storefront.
 * Dishes that are gone stand above the flow until the guest removes them.
 */
import { readRefusalCode } from "../../../core/backend/refusals";
import { canSellWithoutStock } from "../../../core/rules/productCodes";
import { sumPrices } from "../../../core/rules/recordAmounts";
import { UNLIMITED_STOCK } from "../../../goods/stock/availableStock";
import RestaurantTableOrderFlow from "../../../restaurant/guest/RestaurantTableOrderFlow";
import { normalizeTableOrderItems } from "../../../restaurant/guest/tableOrderItems";
import { PRICES_CHANGED } from "../../../restaurant/guest/tableSession";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { GoneRow } from "../cart/CartRow";
import type { CatalogCartLine } from "../cart/catalogCartLine";
import { awaitGoods } from "../cart/goodsLack";
import type { OrderWindowsProps } from "../cart/orderWindowsProps";
import { storefrontAccentButtonStyle } from "../merchandising/accentButtonStyle";
import { lookForNews } from "../useKitchenNews";
import type { TableVisit } from "./tableVisit";

interface TableOrderWindowProps
  extends Pick<OrderWindowsProps, "cart" | "steps" | "themeStyle" | "learnLack" | "onClose"> {
  /**
   * Several of its methods are handed on as bare callbacks, such as visit.withdraw, so they must
   * work without being called on the visit.
   */
  visit: TableVisit;
  tableLabel: string;
}

/** Shows what a guest at a table has chosen, and sends it to the kitchen. */
export default function TableOrderWindow(props: TableOrderWindowProps) {
  const { visit, cart, steps, tableLabel, themeStyle, learnLack, onClose } = props;
  const { sharedDishes } = cart;
  // A line that may be sold without stock gets UNLIMITED_STOCK, so its own figure sets no limit in
  // the flow. The cart keeps shared dishes as a list of keys, which becomes a mark on each line
  // here.
  const dishes = cart.lines.map((line) => ({
    ...line,
    stock: canSellWithoutStock(line) ? UNLIMITED_STOCK : line.stock,
    sharedItem: sharedDishes.includes(line.cartKey),
  }));
  const toggleShared = ({ cartKey }: CatalogCartLine) => {
    // The length tells whether the key was in the list. With ["a", "b"], toggling "b" leaves
    // ["a"], which is shorter and becomes the new list; toggling "c" removes nothing, so "c" is
    // added.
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
        onFinalize={async (choice) => {
          // Only the items that are sent are normalized. The shown total is summed from the items
          // as the flow passed them.
          const chosen = { ...choice, items: normalizeTableOrderItems(choice.items) };
          try {
            // The await keeps a rejection inside this try; a bare return would carry it past the
            // catch.
            return await awaitGoods(visit.finalize({ ...chosen, shownTotal: sumPrices(choice.items) }), learnLack);
          } catch (error) {
            // Changed prices also start a look for news. The error is thrown on in either case, so
            // that the flow learns that finalizing failed.
            if (readRefusalCode(error) === PRICES_CHANGED) lookForNews();
            throw error;
          }
        }}
        onRefreshSession={visit.refresh}
        onCreateOrder={visit.createOrder}
        onWithdraw={visit.withdraw}
        onLeave={visit.leave}
        onServiceRequest={visit.requestService}
        onStartNewRound={() => {
          // The visit and the cart have to start anew together, or the dishes of the last round
          // would still be in the next one.
          visit.startNewRound();
          cart.clear();
        }}
      />
    </QuorviModal>
  );
}
