import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import type { DebtContactFields } from "../debtPanel";

interface ContactFieldsProps {
  title: string;
  contact: DebtContactFields;
  onChange: (contact: DebtContactFields) => void;
}

export function ContactFields({ title, contact, onChange }: ContactFieldsProps) {
  const bind = (field: keyof DebtContactFields) => ({
    value: contact[field],
    onChange: ({ target }: { target: { value: string } }) => onChange({ ...contact, [field]: target.value }),
  });
  return (
    <fieldset className="flex flex-col gap-3">
      <legend className="mb-3 font-semibold">{title}</legend>
      <QuorviTextField
        {...bind("name")}
        required
        label="Nombre"
        placeholder="Nombre completo o empresa"
        autoComplete="off"
      />
      <QuorviTextField {...bind("phone")} label="Telefono" type="tel" placeholder="Opcional" autoComplete="off" />
      <QuorviTextField {...bind("document")} label="Documento" placeholder="Opcional" autoComplete="off" />
      <QuorviTextField {...bind("email")} label="Correo" type="email" placeholder="Opcional" autoComplete="off" />
    </fieldset>
  );
}
