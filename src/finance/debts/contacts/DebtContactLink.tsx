import { UserRound } from "lucide-react";
import type { DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";

interface DebtContactLinkProps {
  panel: DebtPanel;
  record: FinanceDebtRecord;
}

/** Leads from a debt to everything its contact owes or is owed. Draws nothing for a debt without a contact. */
export function DebtContactLink({ panel, record: { contactId, contactName } }: DebtContactLinkProps) {
  if (!contactId) return null;
  return (
    <button
      type="button"
      onClick={() => panel.show({ contactBook: { contactId } })}
      className="relative inline-flex min-h-9 max-w-full items-center gap-1.5 text-left text-small underline pointer-coarse:min-h-11"
    >
      <UserRound size={16} aria-hidden className="shrink-0" />
      <span className="min-w-0">{contactName || "Contacto sin nombre"}</span>
    </button>
  );
}
