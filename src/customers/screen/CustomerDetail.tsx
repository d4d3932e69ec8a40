/*
 * Draws the panel of one chosen customer: a header with name, numbers and buttons, then a grid of
 * labelled values, then whatever the parent passes as children. The document and the phone go
 * through describeNumber once, and its two results part ways: the header prints the shown text,
 * while the grid gets the copied text. The code here holds no state of its own, so editing,
 * deleting and closing are handed back to the parent through callbacks.
 */
import { Pencil, Trash2, X } from "lucide-react";
import { memo, type ReactNode } from "react";
import { toValidDate } from "../../core/rules/text";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { CopyableText } from "../../ui/feedback/CopyableText";
import type { ListedCustomer } from "../customerList";
import { describeNumber } from "./CustomerRows";
import type { CustomersShell } from "./customersShell";
import type { CustomerWords } from "./customerWords";
import { useSwipeDown } from "./useSwipeDown";

interface CustomerDetailProps extends Pick<CustomersShell, "restaurantMode" | "isMaster" | "showNotification"> {
  customer: ListedCustomer;
  words: CustomerWords;
  onEdit: () => void;
  /**
   * Its button is drawn for a master profile; asking for confirmation is left to the caller.
   */
  onDelete: () => void;
  onClose: () => void;
  /** The customer's purchases. */
  children: ReactNode;
}

/** Shows a customer, how to reach them, and what they bought. */
export const CustomerDetail = memo(function CustomerDetail({
  customer,
  words,
  restaurantMode,
  isMaster,
  showNotification,
  children,
  ...steps
}: CustomerDetailProps) {
  const label = `Información del ${words.one}`;
  // The layer is open for as long as the panel is mounted, so the parent closes it by no longer
  // drawing the panel. The close button and the swipe call the same onClose.
  useBackLayer({ id: "crm:customer-detail", label, priority: 850, isOpen: true, close: steps.onClose });
  // The names on the left follow the order of the array. In a shop a missing phone gives "Sin
  // registrar" for the header and an empty string for the grid, which passes "—" as its empty
  // text.
  const [document, phone] = [customer.document, customer.phone].map((value) => describeNumber(value, restaurantMode));
  return (
    <section
      aria-label={label}
      {...useSwipeDown(steps.onClose)}
      className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto overscroll-contain p-4"
    >
      {/* On a phone the buttons move below the name, which needs the room. */}
      <header className="flex flex-wrap items-start gap-x-2 gap-y-3">
        <div className="min-w-0 flex-1">
          <h2 className="wrap-anywhere font-semibold text-title">{customer.name || "Sin nombre"}</h2>
          <p className="text-muted text-small tabular-nums">
            CC: {document?.shown} | Tel: {phone?.shown}
          </p>
        </div>
        <div className="flex gap-2 max-sm:order-1 max-sm:w-full">
          <QuorviSecondaryButton icon={Pencil} onClick={steps.onEdit} className="max-sm:flex-1">
            Editar
          </QuorviSecondaryButton>
          {isMaster && (
            <QuorviSecondaryButton icon={Trash2} onClick={steps.onDelete} className="text-bad max-sm:flex-1">
              Borrar
            </QuorviSecondaryButton>
          )}
        </div>
        <QuorviSecondaryButton
          icon={X}
          title="Cerrar"
          aria-label="Cerrar"
          onClick={steps.onClose}
          className="w-11 px-0"
        />
      </header>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-3 rounded-card border border-line bg-surface p-4 lg:grid-cols-3">
        {listValues(customer, { document: document?.copied, phone: phone?.copied }).map(([name, value]) => (
          <div key={name} className="min-w-0">
            <dt className="text-muted text-small">{name}</dt>
            <CopyableText
              as="dd"
              value={value}
              label={name}
              emptyText="—"
              showNotification={showNotification}
              className="wrap-anywhere"
            />
          </div>
        ))}
      </dl>
      {children}
    </section>
  );
});

/**
 * A missing moment has to stop here as an empty string, before any date is made of it. Others are
 * written in the locale and time zone of the device.
 */
const writeMoment = (value: unknown) => (value ? toValidDate(value).toLocaleString() : "");

/**
 * The labels double as React keys in the grid, so two rows must not share one.
 */
function listValues(
  customer: ListedCustomer,
  { document, phone }: Partial<Record<"document" | "phone", string>>,
): [label: string, value: string][] {
  // Null and undefined become an empty string, while a stored 0 stays "0".
  const read = (field: string) => String(customer[field] ?? "");
  const { createdFromPublicForm, completedFromPublicForm } = customer;
  return [
    ["Nombre", read("name")],
    ["Documento", document ?? ""],
    ["Teléfono", phone ?? ""],
    ["Correo", read("email")],
    ["Dirección", read("address")],
    ["Barrio", read("neighborhood")],
    ["Ciudad", read("city")],
    ["Departamento", read("department")],
    ["Creado por", read("createdByProfileName") || (createdFromPublicForm ? "Formulario público" : "")],
    ["Creado", writeMoment(customer.createdAt)],
    ["Actualizado", writeMoment(customer.updatedAt)],
    ["Origen", describeOrigin({ createdFromPublicForm, completedFromPublicForm })],
  ];
}

/**
 * Creation outranks completion: with both flags set the answer is "Formulario público".
 */
function describeOrigin({ createdFromPublicForm, completedFromPublicForm }: Record<string, unknown>): string {
  if (createdFromPublicForm) return "Formulario público";
  return completedFromPublicForm ? "Completado por formulario" : "Registro interno";
}
