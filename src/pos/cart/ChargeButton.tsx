import { ShoppingCart, UtensilsCrossed } from "lucide-react";
import { useShallow } from "zustand/react/shallow";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { processSale } from "../commit/processSale";
import { isEditingStoreCredit } from "../sale/editedTransaction";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { usePosTotals } from "../state/usePosTotals";
import { getMainAction } from "./mainAction";

/** The one thing that a cashier does all day. */
export function ChargeButton() {
  const stores = usePosStores();
  const settings = usePosShell((shell) => shell.settings);
  const { discountNeedsApproval } = usePosTotals();
  const hasNothing = usePosSale((state) => !state.cart.length && !isEditingStoreCredit(state));
  const isProcessing = usePosSale((state) => state.isProcessing);
  const { label, missing } = usePosSale(useShallow((state) => getMainAction(state, settings, discountNeedsApproval)));
  return (
    <>
      <QuorviPrimaryButton
        icon={settings.restaurantMode ? UtensilsCrossed : ShoppingCart}
        disabled={hasNothing || isProcessing || missing !== ""}
        onClick={() => processSale(stores)}
        className="min-h-12 text-input"
      >
        {label}
      </QuorviPrimaryButton>
      {missing && <p className="text-center text-muted text-small">{missing}</p>}
    </>
  );
}
