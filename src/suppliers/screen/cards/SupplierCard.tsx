/*
 * Shows one supplier as a card with its contact, the number of linked goods and the debt. The
 * counts come ready from the list, so the card calculates nothing itself. Its buttons either open
 * a window through the panel's show or hand the supplier to an action of the shell.
 */
import { Pencil } from "lucide-react";
import { formatMoney } from "../../../core/rules/money";
import { firstText } from "../../../core/rules/text";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { getSupplierName, type SupplierRecord } from "../../supplierRecord";
import type { SuppliersPanel } from "../suppliersPanel";

interface SupplierCardProps {
  panel: SuppliersPanel;
  supplier: SupplierRecord;
  /**
   * Counted by SupplierList for all suppliers at once; a supplier without an entry there gets 0.
   */
  goodsCount: number;
  /**
   * The sum of the supplier's open debts. It is complete only when debtsOnDevice is "whole"; until
   * then the card shows "…" in place of an amount that could still grow.
   */
  debt: number;
}

export function SupplierCard({ panel: { shell, texts, show }, supplier, goodsCount, debt }: SupplierCardProps) {
  // The contact line shows a single text: the contact's name, else the phone, else the email. Only
  // the id goes to the purchase window, while the editor gets the whole record.
  const { id, contactName, phone, email } = supplier;
  // The shell may leave this action out, and then the card has no button for it.
  const { onCreateProductForSupplier } = shell.actions;
  const name = getSupplierName(supplier);
  return (
    <article aria-label={name} className="flex flex-col gap-3 rounded-card border border-line bg-surface p-3">
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <h3 className="wrap-anywhere font-semibold">{name}</h3>
          <p className="wrap-anywhere text-muted text-small">
            {firstText(contactName, phone, email) || "Sin contacto registrado"}
          </p>
        </div>
        <QuorviSecondaryButton
          icon={Pencil}
          iconSize={16}
          className="shrink-0"
          onClick={() => show({ editor: supplier })}
        >
          Editar
        </QuorviSecondaryButton>
      </div>
      <p className="flex flex-wrap justify-between gap-x-3 text-muted text-small tabular-nums">
        {texts.linkedItemCount(goodsCount)}
        <span className={debt > 0 ? "font-semibold text-bad" : ""}>
          Deuda: {shell.data.debtsOnDevice === "whole" ? formatMoney(debt) : "…"}
        </span>
      </p>
      <div className="flex flex-wrap gap-2 *:flex-auto *:px-2">
        <QuorviSecondaryButton onClick={() => show({ purchase: { supplierId: id } })}>
          {texts.supplierPurchaseAction}
        </QuorviSecondaryButton>
        {onCreateProductForSupplier && (
          <QuorviSecondaryButton onClick={() => onCreateProductForSupplier(supplier)}>
            {texts.createItemAction}
          </QuorviSecondaryButton>
        )}
      </div>
    </article>
  );
}
