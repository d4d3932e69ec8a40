import { ContactBookDialog } from "./contacts/ContactBookDialog";
import type { DebtPanel } from "./debtPanel";
import { DebtDetailDialog } from "./detail/DebtDetailDialog";
import { DebtListDialog } from "./detail/DebtListDialog";
import { InterestSummaryDialog } from "./detail/InterestSummaryDialog";
import { DebtFileDialogs } from "./files/DebtFileDialogs";
import { DebtFormDialog } from "./form/DebtFormDialog";
import { DebtMovementDialogs } from "./movements/DebtMovementDialogs";
import { DebtPaymentDialog } from "./payment/DebtPaymentDialog";

/** All windows over the overview of debts, lowest first: "back" closes them from the last to the first. */
export function DebtWindows({ panel }: { panel: DebtPanel }) {
  const { detailId, list, form, contactBook, interestSummary } = panel.windows;
  // Undefined once the debt was deleted, here or on another device: its detail then closes by itself.
  const shown = panel.records.find(({ id }) => id === detailId);
  return (
    <>
      {shown && <DebtDetailDialog panel={panel} record={shown} />}
      {list && <DebtListDialog panel={panel} view={list} />}
      {form && <DebtFormDialog key={form} panel={panel} />}
      {contactBook && <ContactBookDialog panel={panel} contactId={contactBook.contactId} />}
      {interestSummary && shown && <InterestSummaryDialog panel={panel} record={shown} />}
      <DebtPaymentDialog panel={panel} />
      <DebtMovementDialogs panel={panel} />
      <DebtFileDialogs panel={panel} />
    </>
  );
}
