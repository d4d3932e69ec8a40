import { formatMoney } from "../../../core/rules/money";

/** An amount of money, or a placeholder while it is being calculated. */
export function Amount({ children }: { children: number | undefined }) {
  return children === undefined ? <BeingCounted /> : formatMoney(children);
}

export function BeingCounted() {
  return (
    <span role="status" aria-label="Calculando" className="opacity-60">
      …
    </span>
  );
}
