/*
 * Chooses from the panel's windows which dialogs and notices about files and reminders are drawn.
 * The values are tested independently, so several can be open at once. Closing one means setting
 * its value back through `panel.show`, after which the next drawing leaves it out. The component
 * also takes in files handed over to the app, which is why it has to be mounted even while none of
 * its windows is open.
 */
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { BottomNotices } from "../../../ui/feedback/BottomNotices";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { DebtPanel } from "../debtPanel";
import { ReminderDialog } from "../reminders/ReminderDialog";
import { ImportReviewDialog } from "./ImportReviewDialog";
import { ReceiptNotice } from "./ReceiptNotice";
import { getShortcutInfo } from "./requestDebtHomeShortcut";
import { StatementNotice } from "./StatementNotice";
import { TransferSelectionDialog } from "./TransferSelectionDialog";
import { useHandedOverFile } from "./useHandedOverFile";

/** Windows that export debts, import them, or set reminders. */
export function DebtFileDialogs({ panel }: { panel: DebtPanel }) {
  // Stands before all conditions, as React requires of a hook, and so runs whether or not a window
  // is open.
  useHandedOverFile(panel);
  const { transferSelection, importReview, shortcutInfo, reminderId, savedStatement, receipt } = panel.windows;
  // Windows keep just the id. Looking it up on each drawing gives the dialog the newest version of
  // the debt, and when no record has that id, for instance after a deletion, no dialog appears.
  const reminded = panel.records.find(({ id }) => id === reminderId);
  // Both notices share one `BottomNotices`, which is drawn as soon as either has something to
  // show. Both are then rendered and read from the panel what concerns them.
  return (
    <>
      {transferSelection && <TransferSelectionDialog panel={panel} />}
      {importReview && <ImportReviewDialog panel={panel} review={importReview} />}
      {shortcutInfo && <ShortcutInfo onClose={() => panel.show({ shortcutInfo: false })} />}
      {reminded && <ReminderDialog panel={panel} record={reminded} />}
      {(savedStatement || receipt) && (
        <BottomNotices yieldsToForms>
          <StatementNotice panel={panel} />
          <ReceiptNotice panel={panel} />
        </BottomNotices>
      )}
    </>
  );
}

function ShortcutInfo({ onClose }: { onClose: () => void }) {
  // The button and the window's own closing share `onClose`, because there is nothing here to
  // confirm or save.
  return (
    <QuorviModal
      isOpen
      title="Acceso a deudas"
      maxWidth="sm:max-w-md"
      backLayerId="finance:debt-shortcut"
      backLayerLabel="Acceso deudas"
      backLayerPriority={958}
      bodyClassName="flex flex-col gap-4"
      onClose={onClose}
    >
      <p className="font-medium">Agregar creditos/cobros a pantalla de inicio</p>
      <p className="text-muted">{getShortcutInfo()}</p>
      <ModalActions>
        <QuorviPrimaryButton onClick={onClose} className="col-span-2">
          Entendido
        </QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}
