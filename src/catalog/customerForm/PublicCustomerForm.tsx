import { CircleCheck, ShoppingBag } from "lucide-react";
import { type CSSProperties, useEffect, useState } from "react";
import { isValidEmail } from "../../core/rules/text";
import { productAddress } from "../../core/settings/deploymentSettings";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { getCatalogThemeStyle } from "../catalogTheme";
import { lateWindow } from "../storefront/lateWindow";
import { CustomerFormFields } from "./CustomerFormFields";
import type { FormCatalog } from "./formCatalog";
import { countSelectedUnits, keepOfferedProducts } from "./formProducts";
import { describeSubmissionFailure, submitPublicCustomerForm } from "./submitCustomerForm";
import { useCustomerFormDraft } from "./useCustomerFormDraft";

const FormProductSelector = lateWindow(() => import("./FormProductSelector"), { hasAddress: false });

/** The form with a store's questions to its customers, and optionally its products. It is sent once. */
export function PublicCustomerForm({ catalog }: { catalog: FormCatalog }) {
  const { values, changeField, changeProducts, ...draft } = useCustomerFormDraft(catalog);
  const selectedProducts = keepOfferedProducts(draft.selectedProducts, catalog.products);
  const [state, setState] = useState<"open" | "sending" | "sent">("open");
  // The error stays while the form is sent again. Without it the button would move, and a double tap would hit
  // something else.
  const [fault, setFault] = useState("");
  const send = async () => {
    if (state !== "open") return;
    const refusal = findRefusal(catalog, values.email);
    if (refusal) return setFault(refusal);
    setState("sending");
    try {
      await submitPublicCustomerForm({ catalog, values, selectedProducts, createInboxEntry: true });
      setState("sent");
    } catch (error) {
      setFault(describeSubmissionFailure(error));
      setState("open");
    }
  };
  if (state === "sent") return <SentNotice />;
  const themeStyle = getCatalogThemeStyle(catalog);
  return (
    <main style={themeStyle} className="flex min-h-dvh justify-center bg-surface-2 sm:items-center sm:p-6">
      <CheckedForm
        onSubmit={send}
        className="flex w-full max-w-lg flex-col gap-3 bg-surface p-4 sm:rounded-card sm:border sm:border-line sm:p-6"
      >
        <header className="mb-1">
          <p className="text-muted text-small">{catalog.storeName}</p>
          <h1 className="font-semibold text-title">Completa tus datos</h1>
          <p className="mt-1 text-muted">Esta información se guardará para procesar tu pedido.</p>
        </header>
        <CustomerFormFields
          catalog={catalog}
          values={values}
          onChangeField={(fieldId, value) => {
            setFault("");
            changeField(fieldId, value);
          }}
        />
        {catalog.publicCustomerFormConfig.productSelectorEnabled && (
          <ProductsButton
            catalog={catalog}
            themeStyle={themeStyle}
            selectedProducts={selectedProducts}
            changeProducts={changeProducts}
          />
        )}
        {fault && (
          <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
            {fault}
          </p>
        )}
        <QuorviPrimaryButton type="submit" loading={state === "sending"}>
          Guardar
        </QuorviPrimaryButton>
        <a
          href={productAddress}
          target="_blank"
          rel="noreferrer"
          className="py-2 text-center text-muted text-small underline-offset-2 hover:underline"
        >
          Formulario creado en Quorvi Business Manager
        </a>
      </CheckedForm>
    </main>
  );
}

/**
 * Returns why the form can't be sent. Empty if it can. The browser only checks the form of an email address, and
 * accepts placeholders that belong to nobody.
 */
function findRefusal({ ownerUid, storeId }: FormCatalog, email: string): string {
  if (!ownerUid || !storeId) return "Esta tienda no puede recibir tus datos por ahora. Escríbele directamente.";
  return email && !isValidEmail(email) ? "Este correo no existe. Escribe el tuyo, o ninguno si no es obligatorio." : "";
}

interface ProductsButtonProps
  extends Pick<ReturnType<typeof useCustomerFormDraft>, "selectedProducts" | "changeProducts"> {
  catalog: FormCatalog;
  themeStyle: CSSProperties;
}

function ProductsButton({ catalog, themeStyle, selectedProducts, changeProducts }: ProductsButtonProps) {
  const [isOpen, setIsOpen] = useState(false);
  useEffect(() => {
    FormProductSelector.loadAhead().catch(() => {});
  }, []);
  const units = countSelectedUnits(selectedProducts);
  return (
    <>
      <QuorviSecondaryButton icon={ShoppingBag} onClick={() => setIsOpen(true)}>
        {`Agregar tus productos${units > 0 ? ` (${units})` : ""}`}
      </QuorviSecondaryButton>
      {isOpen && (
        <FormProductSelector
          products={catalog.products}
          themeStyle={themeStyle}
          selectedProducts={selectedProducts}
          changeProducts={changeProducts}
          onClose={() => setIsOpen(false)}
        />
      )}
    </>
  );
}

/** Long enough to read that the data were sent. */
const CLOSES_AFTER_MS = 1_200;

/**
 * Closes the page, if another page has opened it. Browsers don't allow closing any other page, so there this notice
 * stays.
 */
function SentNotice() {
  useEffect(() => {
    const timer = setTimeout(() => window.close(), CLOSES_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <main role="status" className="flex min-h-dvh flex-col items-center justify-center gap-2 p-6 text-center">
      <CircleCheck size={48} strokeWidth={1.7} aria-hidden className="text-good" />
      <h1 className="font-semibold text-title">Datos enviados</h1>
      <p className="text-muted">Ya puedes cerrar esta ventana.</p>
    </main>
  );
}
