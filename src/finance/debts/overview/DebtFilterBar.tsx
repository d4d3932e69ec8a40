/*
 * Offers two menus that narrow a list of debts, one by type and one by contact. The filters belong
 * to the caller: a choice goes up through onChange, and the buttons show it once the new filters
 * come back as props. FilterMenu gives both menus the same field-like button, while ContactChoices
 * keeps just its search text for itself.
 */
import { ChevronDown } from "lucide-react";
import { type ComponentProps, useRef, useState } from "react";
import { FIELD_STYLE } from "../../../ui/controls/fieldStyle";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { MenuChoices } from "../../../ui/menu/MenuChoices";
import { countCredits } from "../contacts/contactTexts";
import { DebtMenu } from "../DebtMenu";
import { debtTypeFilters } from "../records/debtOptions";
import { type DebtContact, type DebtFilters, searchDebtContacts } from "../records/debtSummaries";

interface DebtFilterBarProps {
  /** The contacts of the side that is shown. */
  contacts: readonly DebtContact[];
  filters: DebtFilters;
  /**
   * Carries only the filter that was chosen. The receiver has to merge it into the others, or
   * choosing a type would drop the contact.
   */
  onChange: (change: Partial<DebtFilters>) => void;
}

/**
 * Object.entries widens the keys to string, so the cast narrows them again. It holds as long as
 * the keys of debtTypeFilters are the types that DebtFilters allows.
 */
const TYPES = Object.entries(debtTypeFilters).map(([value, label]) => ({ value: value as DebtFilters["type"], label }));

export function DebtFilterBar({ contacts, filters, onChange }: DebtFilterBarProps) {
  // Undefined when no contact has the id, as with the empty id that stands for all contacts. The
  // button then reads "Contactos".
  const contact = contacts.find(({ id }) => id === filters.contactId);
  return (
    <div data-finance-debt-filters="true" className="grid grid-cols-2 gap-2 sm:max-w-md">
      <FilterMenu id="finance:debt-type-filter" label="Tipo" text={debtTypeFilters[filters.type]}>
        {(close) => (
          <MenuChoices options={TYPES} value={filters.type} onChoose={(type) => onChange({ type })} onClose={close} />
        )}
      </FilterMenu>
      <FilterMenu id="finance:debt-contact-filter" label="Contacto" text={contact?.name ?? "Contactos"}>
        {(close) => (
          <ContactChoices
            contacts={contacts}
            contactId={filters.contactId}
            onChoose={(contactId) => onChange({ contactId })}
            onClose={close}
          />
        )}
      </FilterMenu>
    </div>
  );
}

interface FilterMenuProps extends Pick<ComponentProps<typeof DebtMenu>, "id" | "label" | "children"> {
  /** The filter's current choice. */
  text: string;
}

function FilterMenu({ label, text, ...menu }: FilterMenuProps) {
  const button = (
    <>
      <span className="min-w-0 flex-1 truncate">{text}</span>
      <ChevronDown size={16} aria-hidden className="shrink-0 text-muted" />
    </>
  );
  // The label joins the filter's name and its choice, as in "Tipo: Simples", because the visible
  // text alone doesn't say which filter it is.
  return (
    <DebtMenu
      {...menu}
      label={`${label}: ${text}`}
      button={button}
      className={`flex items-center gap-2 text-left ${FIELD_STYLE}`}
    />
  );
}

interface ContactChoicesProps {
  contacts: readonly DebtContact[];
  contactId: string;
  onChoose: (contactId: string) => void;
  onClose: () => void;
}

/** Finds contacts by their names, or by the names of their debts. */
function ContactChoices({ contacts, contactId, onChoose, onClose }: ContactChoicesProps) {
  const field = useRef<HTMLInputElement>(null);
  const [query, setQuery] = useState("");
  // Holds the matches alone. The entry for all contacts is put before them later, so it can still
  // be chosen when a search finds nobody, and the message for no matches depends on the contacts
  // only.
  const found = searchDebtContacts(contacts, query).map(({ id, name, records }) => ({
    value: id,
    label: name,
    description: countCredits(records.length),
  }));
  return (
    <>
      <SearchInput
        ref={field}
        autoFocus
        label="Buscar contacto o credito"
        placeholder="Buscar contacto o credito"
        value={query}
        onSearch={setQuery}
        boxClassName="m-1"
        className={`${FIELD_STYLE} pr-11 pl-10`}
      />
      <MenuChoices
        options={[{ value: "", label: "Todos los contactos" }, ...found]}
        value={contactId}
        onChoose={onChoose}
        onClose={onClose}
      />
      {!found.length && <p className="px-3 py-2 text-muted text-small">No hay contactos que coincidan.</p>}
    </>
  );
}
