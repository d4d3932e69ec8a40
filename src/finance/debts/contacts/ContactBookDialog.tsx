import { ArrowLeft, Pencil } from "lucide-react";
import { useMemo, useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { ResponsiveNumber } from "../../../ui/feedback/ResponsiveNumber";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { AmountTiles } from "../../panel/dialogs/AmountTiles";
import type { DebtPanel } from "../debtPanel";
import { DebtRow } from "../detail/DebtRow";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { type DebtContact, groupDebtsByContact } from "../records/debtSummaries";
import { ContactEditor } from "./ContactEditor";
import { countActive, countPaid } from "./contactTexts";

interface ContactBookDialogProps {
  panel: DebtPanel;
  /** The contact whose debts are shown; empty to list all contacts. */
  contactId: string;
}

/**
 * Lists everybody who owes the store or is owed by it. Contacts are stored inside the debts, so there is no list to
 * keep.
 */
export function ContactBookDialog({ panel, contactId }: ContactBookDialogProps) {
  const contacts = useMemo(() => groupDebtsByContact(panel.records), [panel.records]);
  const contact = contacts.find(({ id }) => id === contactId);
  return (
    <QuorviModal
      isOpen
      mobileFull
      title={contact?.name ?? "Contactos"}
      maxWidth="sm:max-w-2xl"
      bodyClassName="flex flex-col gap-4"
      backLayerId="finance:debt-contacts"
      backLayerLabel="Contactos de cartera"
      backLayerPriority={950}
      onClose={() => panel.show({ contactBook: null })}
    >
      {contact ? <OneContact panel={panel} contact={contact} /> : <Directory panel={panel} contacts={contacts} />}
    </QuorviModal>
  );
}

function Directory({ panel, contacts }: { panel: DebtPanel; contacts: readonly DebtContact[] }) {
  return (
    <>
      <div className="rounded-card bg-surface-2 p-3">
        <h3 className="font-semibold">Cartera por contacto</h3>
        <p className="text-muted text-small">Agrupa deudas y cobros relacionados sin crear clientes en Quorvi.</p>
      </div>
      {contacts.length > 0 ? (
        <ul className="grid gap-2 sm:grid-cols-2">
          {contacts.map((contact) => (
            <li key={contact.id}>
              <button
                type="button"
                onClick={() => panel.show({ contactBook: { contactId: contact.id } })}
                className="flex h-full w-full flex-col gap-1 rounded-card border border-line p-3 text-left hover:border-muted"
              >
                <span className="text-caption text-muted">Contacto</span>
                <span className="font-semibold">{contact.name}</span>
                <span className="text-muted text-small">
                  {countActive(contact.activeRecords.length)} · {countPaid(contact.completedRecords.length)}
                </span>
                <ResponsiveNumber align="left" className="mt-auto font-semibold text-input tabular-nums">
                  {formatMoney(contact.totalBalance)}
                </ResponsiveNumber>
              </button>
            </li>
          ))}
        </ul>
      ) : (
        <EmptyPlace text="Aun no hay contactos asignados. Puedes crearlos al guardar o editar una deuda o cobro." />
      )}
    </>
  );
}

function OneContact({ panel, contact }: { panel: DebtPanel; contact: DebtContact }) {
  const [isEditing, setIsEditing] = useState(false);
  const { id, name, phone, email, document } = contact;
  return (
    <>
      <div className="flex justify-between gap-2">
        <QuorviSecondaryButton icon={ArrowLeft} onClick={() => panel.show({ contactBook: { contactId: "" } })}>
          Contactos
        </QuorviSecondaryButton>
        <QuorviSecondaryButton icon={Pencil} onClick={() => setIsEditing(true)}>
          Editar
        </QuorviSecondaryButton>
      </div>
      <div className="wrap-anywhere rounded-card border border-line p-3">
        <p className="font-semibold text-input">{name}</p>
        {phone && <p className="text-muted">{phone}</p>}
        {email && <p className="text-muted">{email}</p>}
        {document && <p className="text-muted">Documento {document}</p>}
      </div>
      <AmountTiles
        amounts={{
          "Saldo total": contact.totalBalance,
          "Cuota mensual": contact.monthlyInstallment,
          "Intereses restantes": contact.pendingInterest,
          "Creditos activos": String(contact.activeRecords.length),
        }}
      />
      <ContactRecords title="Activos" panel={panel} records={contact.activeRecords} />
      <ContactRecords title="Cancelados o pagados" panel={panel} records={contact.completedRecords} />
      {isEditing && (
        <ContactEditor
          panel={panel}
          contact={{ id, name, phone, email, document }}
          onClose={() => setIsEditing(false)}
        />
      )}
    </>
  );
}

interface ContactRecordsProps {
  title: string;
  panel: DebtPanel;
  records: readonly FinanceDebtRecord[];
}

function ContactRecords({ title, panel, records }: ContactRecordsProps) {
  return (
    <section aria-label={title}>
      <h3 className="mb-1 flex justify-between font-semibold">
        {title} <span className="tabular-nums">{records.length}</span>
      </h3>
      <ul>
        {records.map((record) => (
          <DebtRow
            key={record.id}
            record={record}
            note={record.mode === "credit" ? "Credito completo" : "Simple"}
            onOpen={() => panel.show({ contactBook: null, detailId: record.id })}
          />
        ))}
      </ul>
    </section>
  );
}
