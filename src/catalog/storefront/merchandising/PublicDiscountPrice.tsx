import { Tag } from "lucide-react";

interface PublicDiscountPriceProps {
  currentLabel: string;
  regularLabel: string;
  /** True when buyers pay the present price only with a code. */
  requiresCode?: boolean;
  align?: "left" | "center" | "right";
  /** The class for the text size of the present price. */
  amountClassName?: string;
  className?: string;
}

const ALIGNMENTS = {
  left: "items-start text-left",
  center: "items-center text-center *:justify-center",
  right: "items-end text-right",
};

/** Shows the present price of a product below the earlier one. */
export function PublicDiscountPrice(props: PublicDiscountPriceProps) {
  const { currentLabel, regularLabel, requiresCode = false } = props;
  const { align = "center", amountClassName = "text-input", className = "" } = props;
  return (
    <span
      data-public-discount-price="true"
      className={`flex min-w-0 flex-col tabular-nums ${ALIGNMENTS[align]} ${className}`}
    >
      <span className="text-caption text-muted">
        Antes <s>{regularLabel}</s>
      </span>
      <span className="inline-flex flex-wrap items-baseline gap-x-1 font-bold text-bad">
        <span className="inline-flex items-center gap-1 text-caption">
          <Tag size={13} strokeWidth={2.2} aria-hidden />
          {requiresCode ? "Con código" : "Ahora"}
        </span>
        <span className={amountClassName}>{currentLabel}</span>
      </span>
    </span>
  );
}
