import { useMemo } from "react";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import type { DebtPanel, DebtSection, DebtSyncStatus } from "./debtPanel";
import { DebtFigures } from "./overview/DebtFigures";
import { DebtRecords } from "./overview/DebtRecords";
import { DebtSyncBanner } from "./overview/DebtSyncBanner";
import { debtSectionTexts, listSectionOptions } from "./overview/sectionTexts";
import { UpcomingInstallments } from "./overview/UpcomingInstallments";
import { summarizeDebts } from "./records/debtSummaries";
import { listSectionRecords } from "./records/sectionRecords";

interface DebtOverviewProps {
  panel: DebtPanel;
  /** Null where the debts live on this device only. */
  sync: DebtSyncStatus | null;
  onChooseSection: (section: DebtSection) => void;
}

/** Shows one side at a time: what the store owes, or what it is owed. */
export function DebtOverview({ panel, sync, onChooseSection }: DebtOverviewProps) {
  const { section, records } = panel;
  const shown = useMemo(() => listSectionRecords(records, section), [records, section]);
  const summary = useMemo(() => summarizeDebts(shown), [shown]);
  const texts = debtSectionTexts[section];
  // A new device has nothing until the cloud answers.
  const isReading = sync !== null && !records.length && !sync.lastAt && !sync.error;
  return (
    <div className="mx-auto flex w-full max-w-7xl flex-1 flex-col gap-4 p-3 sm:p-4">
      <DebtSyncBanner sync={sync} />
      <QuorviSegmentedControl
        aria-label="Deudas o cobros"
        value={section}
        onChange={onChooseSection}
        options={listSectionOptions(panel.shell)}
      />
      <DebtFigures summary={summary} texts={texts} />
      <UpcomingInstallments panel={panel} activeDebts={summary.activeDebts} isReading={isReading} />
      <DebtRecords key={section} panel={panel} records={shown} activeDebts={summary.activeDebts} />
    </div>
  );
}
