/*
 * Renders a label and its value as a `dt` and `dd` pair, with the colour of the value picked by a
 * tone.
 */
import type { ReactNode } from "react";
import { ResponsiveNumber } from "../../ui/feedback/ResponsiveNumber";

/**
 * The keys are also the type of `tone`, so a new entry here is accepted as a prop at once.
 */
const TONES = { neutral: "", good: "text-good", risk: "text-bad" };

interface ImportFigureTileProps {
  label: string;
  value: ReactNode;
  tone?: keyof typeof TONES;
}

/** Shows one figure of an import. It belongs in a `dl`. */
export function ImportFigureTile({ label, value, tone = "neutral" }: ImportFigureTileProps) {
  return (
    <div className="flex min-w-0 flex-col justify-between rounded-card border border-line bg-surface p-3">
      <dt className="text-muted text-small">{label}</dt>
      <dd>
        <ResponsiveNumber align="left" className={`font-semibold tabular-nums ${TONES[tone]}`}>
          {value}
        </ResponsiveNumber>
      </dd>
    </div>
  );
}
