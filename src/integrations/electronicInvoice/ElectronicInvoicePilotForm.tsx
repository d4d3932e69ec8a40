/*
 * Reads an invoice from plain form inputs, checks it, and shows how its request fares. On submit
 * the values go from the DOM through readElectronicInvoicePayload and then through the browser's
 * own checks. Either one can throw, and that message is handed to refuse, so nothing is sent. A
 * payload that passes both goes to send, and from then on the hook's isSending, status and
 * response decide what is locked and what text is shown.
 */
import { type ComponentProps, type ReactNode, useRef } from "react";
import { toText } from "../../core/rules/text";
import { electronicInvoiceEndpoint } from "../../core/settings/deploymentSettings";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { type InvoiceField, invoiceFieldLabels, readElectronicInvoicePayload } from "./invoicePayload";
import { useInvoiceRequest } from "./useInvoiceRequest";

/** Sends an invoice that was typed by hand, and shows the service's answer. Nothing that is typed here is saved. */
export function ElectronicInvoicePilotForm({ storeName }: { storeName: string }) {
  // The inputs hold their own values and aren't React state, so submit needs the form element to
  // read them.
  const formRef = useRef<HTMLFormElement>(null);
  const answerRef = useRef<HTMLElement>(null);
  const { isSending, status, response, refuse, send } = useInvoiceRequest();
  const submit = () => {
    const form = formRef.current;
    // Without the isSending check, a submit during a request could reach refuse, which would
    // unlock the form and say that nothing was sent while the first request still runs.
    if (!form || isSending) return;
    try {
      // This comes before the browser's checks so that an empty field gets the wording of
      // invoicePayload. An empty subtotal reads "Subtotal debe ser un número mayor o igual a
      // cero." instead of the browser's message for a required field.
      const payload = readElectronicInvoicePayload(readFields(form));
      checkInBrowser(form);
      // With "nearest" the page stays where it is if the answer is already in view.
      answerRef.current?.scrollIntoView({ block: "nearest" });
      // The promise is returned without being awaited, so the catch below sees what is thrown
      // before the request starts. A request that fails later is turned into a status by the hook
      // itself.
      return send(payload);
    } catch (error) {
      refuse(error instanceof Error ? error.message : "");
    }
  };
  return (
    <CheckedForm
      ref={formRef}
      data-invoice-pilot="true"
      autoComplete="off"
      aria-busy={isSending}
      tellsFaults
      onSubmit={submit}
      className="flex flex-col gap-5"
    >
      <div className="flex flex-col gap-2">
        <p>
          Prueba manual de {storeName}. Usa únicamente datos ficticios, sin contraseñas, tokens, certificados ni
          archivos RUT. El entorno de pruebas del proveedor no está verificado.
        </p>
        <p className="wrap-anywhere rounded-control bg-surface-2 p-3 font-mono text-small">
          <strong>POST</strong> {electronicInvoiceEndpoint}
        </p>
      </div>
      <FieldGroup title="Factura" className="sm:grid-cols-2">
        <Field name="prefijo" defaultValue="SETP" maxLength={40} readOnly={isSending} />
        <Field name="numero_factura" placeholder="SETP990005" maxLength={80} readOnly={isSending} />
      </FieldGroup>
      <FieldGroup title="Cliente" className="sm:grid-cols-2">
        <Field name="tipo_documento" defaultValue="13" inputMode="numeric" maxLength={10} readOnly={isSending} />
        <Field name="numero_documento" inputMode="numeric" maxLength={40} readOnly={isSending} />
        <Field name="nombre" maxLength={200} readOnly={isSending} />
        <Field
          name="email"
          type="email"
          autoCapitalize="none"
          spellCheck={false}
          maxLength={254}
          readOnly={isSending}
        />
      </FieldGroup>
      <FieldGroup title="Totales" className="sm:grid-cols-3">
        <AmountField name="subtotal" placeholder="200000.00" readOnly={isSending} />
        <AmountField name="iva" placeholder="38000.00" readOnly={isSending} />
        <AmountField name="total" placeholder="238000.00" readOnly={isSending} />
      </FieldGroup>
      <p className="text-muted text-small">
        Todos los campos son obligatorios. Al crear la factura autorizas el envío de estos datos a{" "}
        {new URL(electronicInvoiceEndpoint).hostname}. El contenido no se guarda en Quorvi.
      </p>
      <QuorviPrimaryButton type="submit" data-invoice-send="true" loading={isSending}>
        {isSending ? "Enviando..." : "Crear factura"}
      </QuorviPrimaryButton>
      <p role="status" data-invoice-status="true" className="font-medium">
        {status}
      </p>
      <section ref={answerRef} aria-labelledby="invoice-response" className="flex flex-col gap-2">
        <h3 id="invoice-response" className="font-semibold">
          Respuesta del servidor
        </h3>
        <pre
          // biome-ignore lint/a11y/noNoninteractiveTabindex: a long answer is scrolled by keyboard
          tabIndex={0}
          data-invoice-response="true"
          className="wrap-anywhere h-56 overflow-y-auto whitespace-pre-wrap rounded-control bg-surface-2 p-3 text-small"
        >
          {response}
        </pre>
      </section>
    </CheckedForm>
  );
}

/**
 * Goes through the known field names and not through the inputs, so the record has a key for each
 * InvoiceField even if an input is absent. The inputs are read-only while sending, and not
 * disabled, because FormData leaves out disabled ones.
 */
function readFields(form: HTMLFormElement): Record<InvoiceField, string> {
  const typed = new FormData(form);
  const names = Object.keys(invoiceFieldLabels) as InvoiceField[];
  return Object.fromEntries(names.map((name) => [name, toText(typed.get(name))])) as Record<InvoiceField, string>;
}

/** Uses the browser's own checks, for instance for e-mail addresses and the number of decimals. */
function checkInBrowser(form: HTMLFormElement): void {
  // The search stops at the first invalid input in document order. If both the e-mail and the
  // total are wrong, the message names the e-mail, and the total comes up at the next attempt.
  const wrong = [...form.querySelectorAll("input")].find(({ validity }) => !validity.valid);
  if (!wrong) return;
  wrong.focus();
  // The cast holds because Field accepts no name outside InvoiceField. An input added without
  // Field could give an undefined label here.
  const label = invoiceFieldLabels[wrong.name as InvoiceField];
  throw new Error(`Revisa el campo ${label}. ${wrong.validationMessage}`);
}

/**
 * A fieldset is by default at least as wide as its content. The min-w-0 class lifts that, so that
 * the grid can shrink on a narrow screen.
 */
function FieldGroup({ title, className, children }: { title: string; className: string; children: ReactNode }) {
  return (
    <fieldset className={`grid min-w-0 gap-3 ${className}`}>
      <legend className="mb-2 font-semibold">{title}</legend>
      {children}
    </fieldset>
  );
}

/**
 * Narrows the name to InvoiceField, since the name serves as the key for the label, for FormData
 * and for the payload.
 */
type FieldProps = ComponentProps<typeof QuorviTextField> & { name: InvoiceField };

/**
 * The label and required come after the spread, so a caller can't replace them.
 */
const Field = (props: FieldProps) => <QuorviTextField {...props} label={invoiceFieldLabels[props.name]} required />;

/**
 * Steps are counted from min, so 38000.50 is valid and 38000.505 is not. A number input reports an
 * empty value for text that it can't parse, and readAmount then refuses it like a field left
 * blank.
 */
const AmountField = (props: FieldProps) => <Field {...props} type="number" inputMode="decimal" min={0} step={0.01} />;
