import { Tag } from "lucide-react";

interface PublicDiscountPriceProps {
  currentLabel: string;
  regularLabel: string;
  align?: "left" | "center" | "right";
  /** How large the letters of what it costs now are. */
  amountClassName?: string;
  className?: string;
}

const ALIGNMENTS = {
  left: "items-start text-left",
  center: "items-center text-center *:justify-center",
  right: "items-end text-right",
};

/** What a product costs now, under what it cost before. */
export function PublicDiscountPrice(props: PublicDiscountPriceProps) {
  const { currentLabel, regularLabel, align = "center", amountClassName = "text-input", className = "" } = props;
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
          Ahora
        </span>
        <span className={amountClassName}>{currentLabel}</span>
      </span>
    </span>
  );
}
