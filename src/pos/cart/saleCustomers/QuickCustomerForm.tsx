import { BookUser, Pencil } from "lucide-react";
import { canPickPhoneContact } from "../../../core/native/contacts";
import { STORE_CREDIT_METHOD } from "../../../core/rules/methodNames";
import { customerFormats } from "../../../customers/customerEdit/customerForm";
import { CheckedForm } from "../../../ui/controls/CheckedForm";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviFloatingField } from "../../../ui/controls/QuorviFloatingField";
import { useClickGuard } from "../../../ui/controls/useClickGuard";
import { closedCustomerForm, type QuickCustomer } from "../../sale/posSaleState";
import { usePosSale, usePosStores } from "../../state/PosSaleProvider";
import { createQuickCustomer, fillCustomerFromContact } from "./quickCustomer";
import { useIsCustomerNamed } from "./useIsCustomerNamed";

interface Field {
  id: keyof QuickCustomer;
  label: string;
  required?: boolean;
  type?: "tel" | "email";
  inputMode?: "numeric";
  isWide?: boolean;
}

const FIELDS: Field[] = [
  { id: "name", label: "Nombre completo", required: true, isWide: true },
  { id: "phone", label: "Teléfono", required: true, type: "tel" },
  { id: "document", label: "Cédula", required: true, inputMode: "numeric" },
  { id: "email", label: "Correo (opcional)", type: "email", isWide: true },
  { id: "address", label: "Dirección completa (opcional)", isWide: true },
  { id: "neighborhood", label: "Barrio" },
  { id: "city", label: "Ciudad" },
  { id: "department", label: "Departamento", isWide: true },
];

/** Creates a customer who isn't in the list yet, without leaving the sale. */
export function QuickCustomerForm() {
  return (
    <>
      <FormTools />
      <CustomerFields />
    </>
  );
}

/** The form's buttons. They stay visible while a phone's keyboard leaves it little room. */
function FormTools() {
  const { sale } = usePosStores();
  const isNamed = useIsCustomerNamed();
  return (
    <div className="mb-2 flex justify-end gap-2">
      {isNamed && (
        <QuorviSecondaryButton icon={Pencil} onClick={() => sale.setState({ dialog: "client-edit" })}>
          Editar
        </QuorviSecondaryButton>
      )}
      <QuorviSecondaryButton onClick={() => sale.setState(closedCustomerForm)}>Cancelar</QuorviSecondaryButton>
    </div>
  );
}

function CustomerFields() {
  const { sale, shell } = usePosStores();
  const form = usePosSale(({ quickCustomer }) => quickCustomer);
  const isOnCredit = usePosSale(({ paymentMethod }) => paymentMethod === STORE_CREDIT_METHOD);
  const change = (id: keyof QuickCustomer, typed: string) => {
    const value = customerFormats[id]?.(typed) ?? typed;
    sale.setState(({ quickCustomer }) => ({ quickCustomer: { ...quickCustomer, [id]: value } }));
  };
  const { pending, handleClick: save } = useClickGuard(() => createQuickCustomer(sale, shell.getState()));
  return (
    <CheckedForm
      tellsFaults
      onSubmit={() => save(undefined)}
      data-quorvi-pos-customer-create-scroll="true"
      data-quorvi-preserve-keyboard="true"
      className="-m-px grid max-h-[max(10rem,calc(var(--quorvi-visual-viewport-height,100dvh)-8rem))] grid-cols-2 gap-2 overflow-y-auto overscroll-contain p-px"
    >
      {isOnCredit && canPickPhoneContact() && (
        <QuorviSecondaryButton
          icon={BookUser}
          onClick={() => fillCustomerFromContact(sale, shell.getState())}
          className="col-span-2"
        >
          Buscar en contactos
        </QuorviSecondaryButton>
      )}
      {FIELDS.map(({ id, isWide, ...field }) => (
        <QuorviFloatingField
          key={id}
          {...field}
          // The form was opened to be typed into.
          autoFocus={id === "name"}
          autoComplete="off"
          value={form[id]}
          onChange={({ target }) => change(id, target.value)}
          className={isWide ? "col-span-2" : ""}
        />
      ))}
      <QuorviPrimaryButton type="submit" loading={pending} className="col-span-2">
        Guardar Cliente
      </QuorviPrimaryButton>
    </CheckedForm>
  );
}
