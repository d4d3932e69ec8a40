/*
 * Shows two sections beside the suppliers: the open debts, which can be unfolded, and the
 * purchases, which grow by a fixed step. The debts come sorted and filtered from the page, while
 * the purchases are put in order here. A press on a debt opens its payment, and the menu of a
 * purchase opens the dialog that takes it back; both go through the panel's show, so nothing is
 * changed from here directly.
 */
import { Undo2 } from "lucide-react";
import { type ReactNode, useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { firstText } from "../../../core/rules/text";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { describeAwaited } from "../../../ui/EmptyList";
import { ActionsMenu } from "../../../ui/menu/ActionsMenu";
import { getOwedAmount, type SupplierPayableRecord } from "../../payables";
import type { SupplierPurchaseRecord } from "../../purchases";
import { listPurchases } from "../../supplierSummary";
import { describeBoughtGoods, describeDueDate, describePurchase } from "../payableTexts";
import type { SuppliersPanel } from "../suppliersPanel";

/** The list starts short, because on phones the suppliers stand below it. */
const SHOWN_AT_FIRST = 8;
/** A store has thousands of purchases, and the one that somebody wants to take back is mostly a recent one. */
const PURCHASES_AT_ONCE = 30;

interface SupplierMovementsProps {
  panel: SuppliersPanel;
  /** How many of the latest purchases stand there before somebody asks for more. */
  recentPurchaseCount: number;
}

/** Shows the next payments that are due and the latest purchases. */
export function SupplierMovements({ panel, recentPurchaseCount }: SupplierMovementsProps) {
  const { shell, openPayables, show } = panel;
  const { debtsOnDevice, purchasesOnDevice, purchases } = shell.data;
  // Nothing folds the list again, so it stays open until the component is taken off the page.
  const [isUnfolded, setUnfolded] = useState(false);
  // Holds only the purchases added by the button. The first ones are counted separately, so the
  // list still follows recentPurchaseCount when it changes.
  const [olderCount, setOlderCount] = useState(0);
  // Newest first, so a slice from the start holds the latest purchases.
  const listed = listPurchases(purchases);
  // With nine purchases of which six show at first, one press gives 6 + 30 = 36. That covers all
  // nine, and the button disappears.
  const shownCount = recentPurchaseCount + olderCount;
  // Eight debts show in full without a button. With ten, the first eight show and the button
  // offers all 10.
  const hasMore = openPayables.length > SHOWN_AT_FIRST && !isUnfolded;
  // The sections are returned without an element around them. On narrow screens the page dissolves
  // its column, which makes both sections items of the outer grid, and only so can order-first
  // lift the debts above the suppliers while the purchases stay below. A wrapper here would break
  // that.
  return (
    <>
      <MovementSection
        title="Deudas a proveedor"
        emptyText={debtsOnDevice === "whole" ? "Sin deudas activas." : describeAwaited(debtsOnDevice)}
        className="max-lg:order-first"
        footer={
          hasMore && (
            <QuorviSecondaryButton className="w-full" onClick={() => setUnfolded(true)}>
              Ver las {openPayables.length} deudas
            </QuorviSecondaryButton>
          )
        }
      >
        {(hasMore ? openPayables.slice(0, SHOWN_AT_FIRST) : openPayables).map((payable) => (
          <li key={payable.id}>
            <PayableButton payable={payable} purchases={purchases} onClick={() => show({ paymentOf: payable })} />
          </li>
        ))}
      </MovementSection>
      <MovementSection
        title="Compras recientes"
        emptyText={purchasesOnDevice === "whole" ? "Sin compras registradas." : describeAwaited(purchasesOnDevice)}
        footer={
          listed.length > shownCount && (
            <QuorviSecondaryButton className="w-full" onClick={() => setOlderCount(olderCount + PURCHASES_AT_ONCE)}>
              Ver compras anteriores
            </QuorviSecondaryButton>
          )
        }
      >
        {listed.slice(0, shownCount).map((purchase) => (
          <li key={purchase.id}>
            <RecentPurchase purchase={purchase} onCancel={() => show({ cancellationOf: purchase })} />
          </li>
        ))}
      </MovementSection>
    </>
  );
}

interface RecentPurchaseProps {
  purchase: SupplierPurchaseRecord;
  /**
   * Only opens the dialog that asks; the purchase stays as it is until somebody confirms there.
   */
  onCancel: () => void;
}

/**
 * A purchase counts as credit only when its status says exactly that; any other value, or none,
 * shows as paid.
 */
function RecentPurchase({ purchase, onCancel }: RecentPurchaseProps) {
  // The name is read from the purchase itself and not looked up, so the line keeps it even when
  // the supplier has been deleted.
  const name = firstText(purchase.supplierNameSnapshot) || "Proveedor";
  const entries = [{ label: "Anular compra", icon: Undo2, open: onCancel }];
  return (
    <div className="flex min-h-14 items-center gap-2 py-2 pr-2 pl-4">
      <div className="min-w-0 flex-1">
        <p className="wrap-anywhere font-medium">{name}</p>
        <p className="flex items-center justify-between gap-3 text-muted text-small tabular-nums">
          {formatMoney(purchase.total)}
          {purchase.paymentStatus === "credit" ? (
            <QuorviStatusBadge state="unpaid" label="Crédito" />
          ) : (
            <QuorviStatusBadge state="paid" label="Pagada" />
          )}
        </p>
        <p className="wrap-anywhere text-muted text-small">{describePurchase(purchase)}</p>
      </div>
      <ActionsMenu
        id={`suppliers:purchase:${purchase.id}`}
        label={`Acciones de la compra a ${name}`}
        entries={entries}
      />
    </div>
  );
}

interface PayableButtonProps {
  payable: SupplierPayableRecord;
  /**
   * All purchases and not just those on the screen, since a debt may come from one that is far
   * down the list.
   */
  purchases: readonly SupplierPurchaseRecord[];
  onClick: () => void;
}

/**
 * The amount goes through getOwedAmount because a debt can carry it in different fields. The last
 * line names the goods of the linked purchase, such as "Arroz y 2 más", or falls back to the day
 * of the debt when there is no purchase.
 */
function PayableButton({ payable, purchases, onClick }: PayableButtonProps) {
  // Worked out once, so the text and its red colour can't disagree about whether the debt is
  // overdue.
  const due = describeDueDate(payable);
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex min-h-14 w-full flex-col justify-center px-4 py-2 text-left hover:bg-surface-2"
    >
      <span className="wrap-anywhere font-medium">{firstText(payable.supplierNameSnapshot) || "Proveedor"}</span>
      <span className="text-bad text-small tabular-nums">{formatMoney(getOwedAmount(payable))} pendiente</span>
      <span className={`text-small ${due.isOverdue ? "text-bad" : "text-muted"}`}>{due.text}</span>
      <span className="wrap-anywhere text-muted text-small">{describeBoughtGoods(payable, purchases)}</span>
    </button>
  );
}

interface MovementSectionProps {
  title: string;
  /**
   * Stands in place of the list when there are no children. The caller chooses between "none" and
   * "still awaited", because the section doesn't know how complete the data is.
   */
  emptyText: string;
  className?: string;
  /**
   * Has to be an array, because its length decides between the list and the empty text. Both
   * callers pass the result of a map as the only child.
   */
  children: readonly ReactNode[];
  /**
   * May also be false, as when the caller's condition fails; then neither the line nor the space
   * around it is drawn.
   */
  footer?: ReactNode;
}

function MovementSection({ title, emptyText, className = "", children, footer }: MovementSectionProps) {
  return (
    <section
      aria-label={title}
      className={`min-w-0 overflow-hidden rounded-card border border-line bg-surface ${className}`}
    >
      <h2 className="px-4 pt-4 pb-2 font-semibold">{title}</h2>
      {children.length > 0 ? (
        <ul className="divide-y divide-line border-line border-t">{children}</ul>
      ) : (
        <p className="px-4 pb-4 text-muted">{emptyText}</p>
      )}
      {footer && <div className="border-line border-t p-2">{footer}</div>}
    </section>
  );
}
