import { useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { cashWallet } from "../wallets/paymentWallets";
import { type CashMovement, findDrawerFor, offerDrawers, type ReachableDrawer } from "./reachableDrawers";

const TEXTS = {
  leaves: { of: "De la caja de", none: "No sale de una caja abierta", title: "¿De qué caja sale?" },
  arrives: { of: "A la caja de", none: "No entra a una caja abierta", title: "¿A qué caja entra?" },
};

/** Restaurants choose among what has left their one drawer. */
const PAID_BEFORE = { of: "Ya salió de la caja:", none: "No ha salido de la caja", title: "¿Ya salió de la caja?" };

interface MovedCash extends CashMovement {
  /** False while the money moves in another account than "Efectivo". */
  isCash?: boolean;
  /** The turn that is proposed. One's own is, if it holds as much as leaves it. */
  proposed?: string;
}

interface DrawerChoice extends Pick<MovedCash, "money"> {
  /** None where nobody has to say anything. */
  drawers: readonly ReachableDrawer[];
  /** The turn that the record of this money notes as its `shiftId`; empty for none. */
  shiftId: string;
  choose: (shiftId: string) => void;
  hint?: string;
}

/**
 * Asks whose drawer the money of a window leaves, or comes into:
 *
 *     const drawer = useDrawerChoice(shell.data.drawers, { money: "leaves", amount });
 *     <DrawerField {...drawer} />
 *     save({ ...form, shiftId: drawer.shiftId })
 *
 * Whoever gives money back for a colleague whose drawer is open hands in that turn as `proposed`.
 */
export function useDrawerChoice(
  reachable: readonly ReachableDrawer[],
  { money, amount, isCash = true, proposed }: MovedCash,
): DrawerChoice {
  const [chosen, choose] = useState<string>();
  if (!isCash) return { money, drawers: [], shiftId: "", choose };
  const drawers = offerDrawers(reachable, { money, amount });
  const needed = money === "leaves" ? amount : 0;
  const shiftId = findDrawerFor(drawers, { amount: needed, chosen, proposed });
  const { paidOut } = drawers.find((drawer) => drawer.shiftId === shiftId) ?? {};
  return { money, drawers, shiftId, choose, hint: describeRest(paidOut, amount) };
}

/** What a restaurant's drawer hasn't paid before leaves "Efectivo" now. */
function describeRest(paidOut: ReachableDrawer["paidOut"], amount: number): string {
  if (!paidOut || amount <= paidOut.amount) return "";
  return `Los otros ${formatMoney(amount - paidOut.amount)} salen de la cuenta ${cashWallet.name}.`;
}

/** One line, and only where somebody has a drawer, or has counted one lately. */
export function DrawerField({ money, drawers, shiftId, choose, hint }: DrawerChoice) {
  if (drawers.length === 0) return null;
  const { title, options } = describeDrawers(money, drawers);
  return (
    <>
      <QuorviSelect wrapOptionLabels modalTitle={title} value={shiftId} options={options} onChange={choose} />
      {hint && <p className="text-muted text-small">{hint}</p>}
    </>
  );
}

/** The question, and its answers by the turns that they stand for. */
export function describeDrawers(money: keyof typeof TEXTS, drawers: readonly ReachableDrawer[]) {
  const { of, none, title } = drawers.some(({ paidOut }) => paidOut) ? PAID_BEFORE : TEXTS[money];
  const options = drawers.map(({ shiftId, name, isCounted, paidOut }) => ({
    value: shiftId,
    label: [`${of} ${name}`, paidOut && formatMoney(paidOut.amount), isCounted && "antes del cierre"]
      .filter(Boolean)
      .join(", "),
  }));
  return { title, options: [...options, { value: "", label: none }] };
}
