/*
 * Edits the contacts in `catalogContactPhones`, with one group of fields for each. The section
 * derives the shown list from the stored one, and an edit, a removal or an addition builds a new
 * array from that shown list and passes it whole to `change`. The groups hold no state of their
 * own: they report patches upwards and get the new contact back as a prop. When the page asks for
 * the contacts part, the section also moves the focus to the first phone field.
 */
import { Plus, Trash2 } from "lucide-react";
import { useEffect, useRef } from "react";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextArea, QuorviTextField } from "../../ui/controls/QuorviFields";
import { RowButton } from "../../ui/controls/RowButton";
import { MOST_CONTACTS } from "../storeContacts";
import { type CatalogBlockProps, CONTACTS_PART } from "./catalogBlock";
import { isUnusable } from "./catalogContactSettings";
import { addContact, changeContact, listShownContacts, type StoreContact } from "./contactList";

/** The people to whom buyers can write. */
export function ContactsSection({ values, change, askedPart }: CatalogBlockProps) {
  const isOff = !values.catalogEnabled;
  const block = useRef<HTMLElement>(null);
  // Depends on `askedPart` alone, so the renders caused by typing don't pull the focus back to the
  // first number.
  useEffect(() => {
    if (askedPart !== CONTACTS_PART) return;
    // The page first scrolls a section to its top, so the field is focused one frame later.
    const frame = requestAnimationFrame(() => block.current?.querySelector<HTMLElement>("[type=tel]")?.focus());
    // If another part is asked for or the section goes away before the frame runs, the late focus
    // is dropped.
    return () => cancelAnimationFrame(frame);
  }, [askedPart]);
  // Edits start from this list and not from the stored one, because the rows take their ids from
  // here and `changeContact` and the filter look for those ids.
  const contacts = listShownContacts(values.catalogContactPhones);
  // Replaces the whole list. The parameter bears the name of the setting, so the shorthand object
  // is already the patch.
  const keep = (catalogContactPhones: StoreContact[]) => change({ catalogContactPhones });
  return (
    <SettingsBlock
      ref={block}
      title="Contactos por WhatsApp"
      text={`Agrega hasta ${MOST_CONTACTS} números, nómbralos por área e incluye el código del país.`}
    >
      <fieldset disabled={isOff} className="flex min-w-0 flex-col gap-3 disabled:opacity-60">
        {contacts.map((contact, place) => (
          <ContactFields
            key={contact.id}
            contact={contact}
            place={place}
            change={(patch) => keep(changeContact(contacts, contact.id, patch))}
            remove={() => keep(contacts.filter(({ id }) => id !== contact.id))}
          />
        ))}
        <QuorviSecondaryButton
          icon={Plus}
          disabled={isOff || contacts.length >= MOST_CONTACTS}
          onClick={() => keep(addContact(contacts))}
          className="self-start"
        >
          Agregar
        </QuorviSecondaryButton>
      </fieldset>
    </SettingsBlock>
  );
}

interface ContactFieldsProps {
  contact: StoreContact;
  /** The place in the list, starting at 0. */
  place: number;
  /**
   * Takes only the fields that differ. The section adds the contact's id, so a row can't change
   * another row.
   */
  change: (patch: Partial<StoreContact>) => void;
  remove: () => void;
}

/**
 * The place serves only the wording. A contact without a name at place 2 gets a button called
 * "Eliminar contacto 3", and place 0 has a placeholder of its own.
 */
function ContactFields({ contact, place, change, remove }: ContactFieldsProps) {
  const { id, name, phone, message } = contact;
  // The contact's id keeps the field ids of the rows apart: id "a1" and field "phone" give
  // "catalog-a1-phone".
  const getFieldId = (field: string) => `catalog-${id}-${field}`;
  return (
    <div className="flex flex-col gap-3 rounded-control border border-line p-3">
      {/* On a phone, the button takes the free place beside the name. */}
      <div className="quorvi-field-row grid grid-flow-dense grid-cols-[1fr_auto] gap-3 sm:grid-cols-[1fr_1fr_auto]">
        <QuorviTextField
          id={getFieldId("name")}
          label="Nombre"
          placeholder={place === 0 ? "Contacto principal" : "Asesoría, taller..."}
          maxLength={60}
          value={name}
          onChange={({ target }) => change({ name: target.value })}
        />
        <QuorviTextField
          id={getFieldId("phone")}
          label="Número"
          type="tel"
          placeholder="573001234567"
          maxLength={32}
          fault={isUnusable(contact) && "Escribe el número con el código del país."}
          value={phone}
          onChange={({ target }) => change({ phone: target.value })}
          className="col-span-2 sm:col-span-1"
        />
        <RowButton
          icon={Trash2}
          name={`Eliminar ${name || `contacto ${place + 1}`}`}
          title="Eliminar contacto"
          onClick={remove}
        />
      </div>
      <QuorviTextArea
        id={getFieldId("message")}
        label="Mensaje de WhatsApp"
        hint="Si queda vacío, se usa el mensaje predeterminado general."
        placeholder="Ej.: Hola, necesito asesoría sobre un producto"
        rows={2}
        maxLength={500}
        value={message}
        onChange={({ target }) => change({ message: target.value })}
      />
    </div>
  );
}
