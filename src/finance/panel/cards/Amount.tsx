import { formatMoney } from "../../../core/rules/money";

/** Money, or a sign that it is still being counted. */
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
