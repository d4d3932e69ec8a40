import { Copy } from "lucide-react";

interface GuideNumberChipProps {
  guideNumber: string;
  copyGuideNumber: (guideNumber: string) => unknown;
}

/** Shows the number of a guide, which can be copied by tapping it. Shows nothing without a number. */
export function GuideNumberChip({ guideNumber, copyGuideNumber }: GuideNumberChipProps) {
  const number = guideNumber.trim();
  if (!number) return null;
  return (
    <button
      type="button"
      title="Copiar numero de guia"
      aria-label={`Copiar numero de guia ${number}`}
      onClick={(event) => {
        event.stopPropagation();
        copyGuideNumber(number);
      }}
      // A longer press copies too, instead of opening the browser's menu.
      onContextMenu={(event) => event.preventDefault()}
      className="inline-flex min-h-9 min-w-0 items-center gap-1.5 rounded-control border border-line bg-surface px-2 font-semibold tabular-nums [-webkit-touch-callout:none] select-none hover:border-ink pointer-coarse:min-h-11"
    >
      <span className="min-w-0 break-all">{number}</span>
      <Copy size={16} aria-hidden className="shrink-0 text-muted" />
    </button>
  );
}
