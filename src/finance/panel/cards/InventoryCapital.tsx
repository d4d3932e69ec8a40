/*
 * Shows one titled amount with a note below it. Title, note and amount all come from the caller,
 * and nothing is calculated here.
 */
import { ResponsiveNumber } from "../../../ui/feedback/ResponsiveNumber";
import { Amount } from "./Amount";

interface InventoryCapitalProps {
  title: string;
  note: string;
  /**
   * Undefined shows the placeholder of Amount, whereas 0 is shown as a real amount.
   */
  amount: number | undefined;
}

/** What the goods in stock have cost. */
export function InventoryCapital({ title, note, amount }: InventoryCapitalProps) {
  return (
    <section aria-label={title} className="rounded-card border border-line bg-surface p-4">
      <h2 className="font-semibold">{title}</h2>
      <ResponsiveNumber align="left" className="font-bold text-amount tabular-nums">
        <Amount>{amount}</Amount>
      </ResponsiveNumber>
      <p className="text-muted text-small">{note}</p>
    </section>
  );
}
