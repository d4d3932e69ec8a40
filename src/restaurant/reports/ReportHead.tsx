import { RefreshCw } from "lucide-react";
import { useState } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { FIRST_PERIOD, periodOptions, type ReportPeriod } from "./restaurantSummaries";

interface ReportHeadProps {
  periodLabel: string;
  /** The button's text. */
  button: string;
  /** The button's full name, if its text is too short to explain it. */
  buttonName?: string;
  loading: boolean;
  onRead: (days: ReportPeriod) => void;
}

/** The period of a report. Another one is read when somebody asks for it, and not before. */
export function ReportHead({ periodLabel, button, buttonName, loading, onRead }: ReportHeadProps) {
  const [period, setPeriod] = useState<ReportPeriod>(FIRST_PERIOD);
  return (
    <div className="flex flex-wrap items-end justify-between gap-3">
      <QuorviSegmentedControl label={periodLabel} options={periodOptions} value={period} onChange={setPeriod} />
      <QuorviSecondaryButton icon={RefreshCw} loading={loading} aria-label={buttonName} onClick={() => onRead(period)}>
        {button}
      </QuorviSecondaryButton>
    </div>
  );
}
