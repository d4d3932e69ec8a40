/*
 * Ends the work on a cart with a single button whose label, icon and effect depend on who is
 * selling. getMainAction supplies the label and what is still missing; a missing text blocks the
 * button and is printed below it. Whichever action applies is called with all the stores, so it
 * reads the cart at the moment of the click.
 */
import { Send, ShoppingCart, UtensilsCrossed } from "lucide-react";
import { useRef } from "react";
import { useShallow } from "zustand/react/shallow";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { processSale } from "../commit/processSale";
import { isEditingStoreCredit } from "../sale/editedTransaction";
import { SaveCartButton } from "../savedCarts/SaveCartButton";
import { sendCartToCashier } from "../savedCarts/sendCartToCashier";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { useIsForTable } from "../state/useIsForTable";
import { usePosTotals } from "../state/usePosTotals";
import { chooseTable } from "../tableService/openTableService";
import { getMainAction } from "./mainAction";
import { useEarlyCash } from "./useTypedCash";

/** The one thing that a cashier does all day. Sellers hand the cart over instead, with whatever it needs still to be agreed; waiters choose its table. */
export function ChargeButton() {
  const stores = usePosStores();
  const settings = usePosShell((shell) => shell.settings);
  const { restaurantMode, sellerMode } = settings;
  const discountNeedsApproval = usePosTotals((totals) => totals.discountNeedsApproval);
  // An empty cart blocks the button, except while a store credit is edited, which can be finished
  // without any lines.
  const hasNothing = usePosSale((state) => !state.cart.length && !isEditingStoreCredit(state));
  const isProcessing = usePosSale((state) => state.isProcessing);
  const isForTable = useIsForTable();
  // getMainAction gives back an object, so its fields are compared instead of its identity. A
  // change in the store that leaves both texts as they were causes no render here.
  const { label, missing } = usePosSale(useShallow((state) => getMainAction(state, settings, discountNeedsApproval)));
  const row = useRef<HTMLDivElement>(null);
  useEarlyCash(row);
  // The order matters: a sale for a table goes to the choice of table even in seller mode, and
  // only what is neither is charged here.
  const finish = isForTable ? chooseTable : sellerMode ? sendCartToCashier : processSale;
  return (
    <>
      <div ref={row} className="flex gap-2">
        <SaveCartButton />
        <QuorviPrimaryButton
          data-quorvi-pos-charge="true"
          icon={restaurantMode ? UtensilsCrossed : sellerMode ? Send : ShoppingCart}
          disabled={hasNothing || isProcessing || missing !== ""}
          onClick={() => finish(stores)}
          className="min-h-12 flex-1 text-input"
        >
          {label}
        </QuorviPrimaryButton>
      </div>
      {missing && <p className="text-center text-muted text-small">{missing}</p>}
    </>
  );
}
