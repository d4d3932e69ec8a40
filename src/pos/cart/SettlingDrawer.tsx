/*
 * Compares the cash of a sale as it was recorded with its cash as it now stands, and asks for a
 * drawer when the two differ. The outer component decides whether the question applies; the inner
 * one suggests a drawer from the sale's payments until a choice is written to settlingTurnId.
 */
import { DrawerField } from "../../finance/drawer/DrawerField";
import { listSalePayments } from "../../finance/drawer/payments";
import { getMovedCash } from "../../sales/records/cashChanges";
import { NO_TURN } from "../register/cashTurns";
import { findGivingDrawer } from "../register/givingDrawer";
import { listDrawers } from "../register/useGivingDrawer";
import { mayApproveDiscounts } from "../sale/posDerived";
import type { EditedTransaction } from "../sale/posSaleState";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { usePosTotals } from "../state/usePosTotals";

/**
 * Asks whoever changes a colleague's sale whose drawer the difference in cash goes into, or comes out of. A cashier who may do so
 * has the customer before them.
 */
export function SettlingDrawer() {
  const edited = usePosSale(({ editingLayaway }) => editingLayaway);
  const isAsked = usePosShell(({ settings }) => mayApproveDiscounts(settings));
  // The inner component is mounted only for an edited sale, so its hooks always have one to work
  // with. A false result renders nothing.
  return isAsked && edited?.transactionKind === "sale" && <DrawerOfChange edited={edited} />;
}

function DrawerOfChange({ edited }: { edited: EditedTransaction }) {
  const { sale } = usePosStores();
  const chosen = usePosSale(({ settlingTurnId }) => settlingTurnId);
  const paymentMethod = usePosSale((state) => state.paymentMethod);
  const { cartTotal: total, cardSurchargeAmount, paymentBreakdown } = usePosTotals();
  const settings = usePosShell((shell) => shell.settings);
  const shifts = usePosShell(({ data }) => data.shifts);
  const { giverId, choices } = findGivingDrawer({ data: { shifts }, settings }, listSalePayments(edited));
  // The sign tells the direction: above zero cash comes in, below zero it goes out.
  const moved = getMovedCash(edited, { total, cardSurchargeAmount, paymentBreakdown, paymentMethod });
  // This return has to stay below the hooks, which must run in every render.
  if (moved === 0 || choices.length === 0) return null;
  // Three states are kept apart: nothing chosen yet falls back to giverId, NO_TURN shows as the
  // empty choice, and an id stands for itself. An empty choice is turned back into NO_TURN when
  // stored.
  return (
    <DrawerField
      money={moved > 0 ? "arrives" : "leaves"}
      drawers={listDrawers(choices)}
      shiftId={chosen === NO_TURN ? "" : (chosen ?? giverId)}
      choose={(turnId) => sale.setState({ settlingTurnId: turnId || NO_TURN })}
    />
  );
}
