import { type ComponentProps, type CSSProperties, type ReactNode, useState } from "react";
import { hasSameContent } from "../../../core/rules/fingerprint";
import { isValidEmail } from "../../../core/rules/text";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import { CustomerFormFields } from "../../customerForm/CustomerFormFields";
import {
  type CustomerFormValues,
  clearHiddenCustomerFormValues,
  describeCustomerForm,
  getCustomerFormValues,
} from "../../customerForm/customerFormValues";
import type { SavedBuyer } from "../../customerForm/savedBuyer";
import { describeSubmissionFailure, submitPublicCustomerForm } from "../../customerForm/submitCustomerForm";
import { useCustomerFormDraft } from "../../customerForm/useCustomerFormDraft";
import type { BuyerSnapshot } from "../checkout/checkoutRecords";

export interface BuyerFormDialogProps {
  /** The fields of a `StorefrontCatalog` that hold the form's questions and say which store receives the answers. */
  catalog: { id: string; ownerUid: string; storeId: string; publicCustomerFormConfig?: unknown };
  restaurantMode: boolean;
  /** True when the buyer pays here, and not by agreement in WhatsApp. */
  paymentIntent: boolean;
  /** The address for the order, if the buyer has given it already. */
  orderAddress?: string;
  /** True when a restaurant brings the order. */
  isBrought?: boolean;
  themeStyle: CSSProperties;
  onNotice: (text: string) => void;
  /** Continues with the order. The window stays busy until this ends. */
  onSaved: (buyer: BuyerSnapshot) => Promise<void> | void;
  onClose: () => void;
  face?: BuyerFormFace;
}

/** How a designed online store shows the same form. */
export interface BuyerFormFace {
  dialog: Partial<ComponentProps<typeof SavingFormDialog>>;
  /** Replaces the text that explains why the catalog asks. */
  introduction: ReactNode;
  /** Shown below the questions. */
  consent: ReactNode;
  /** The classes of the element around the questions. */
  fieldsClassName: string;
  fields: Pick<ComponentProps<typeof CustomerFormFields>, "classNames" | "getLabel">;
}

/** Asks who the buyer is. The store gets their data before the order continues, by WhatsApp or to the payment. */
export default function BuyerFormDialog(props: BuyerFormDialogProps) {
  const { catalog, paymentIntent, restaurantMode, themeStyle, onNotice, onSaved, onClose, face } = props;
  const { values, savedBuyer, setSavedBuyer, changeField } = useCustomerFormDraft(catalog, props.orderAddress);
  const [isSending, setIsSending] = useState(false);
  // True when the order didn't succeed after the form was saved. The store may have deleted the buyer's data since this
  // page read them, so they are sent again.
  const [isRefused, setIsRefused] = useState(false);

  const save = async (): Promise<SavedBuyer | undefined> => {
    const asked = clearHiddenCustomerFormValues(values, catalog);
    if (savedBuyer && !isRefused && saysSame(savedBuyer, asked, catalog)) return savedBuyer;
    try {
      const buyer = await submitPublicCustomerForm({ catalog, values: asked });
      setSavedBuyer(buyer);
      return buyer;
    } catch (error) {
      console.error(error);
      onNotice(describeSubmissionFailure(error));
      return undefined;
    }
  };
  const saveAndGoOn = async () => {
    const refusal = findRefusal(catalog, values);
    if (refusal) return onNotice(refusal);
    setIsSending(true);
    try {
      const buyer = await save();
      if (buyer) await onSaved(buyer);
      setIsRefused(buyer !== undefined);
    } finally {
      setIsSending(false);
    }
  };
  const labels = paymentIntent
    ? { submitLabel: "Continuar al pago", savingLabel: "Validando datos..." }
    : { submitLabel: savedBuyer ? "Actualizar y enviar" : "Guardar y enviar", savingLabel: "Abriendo WhatsApp..." };
  return (
    <SavingFormDialog
      title="Tus datos para el pedido"
      hasAddress
      zIndex="z-760"
      allowTouchScroll
      panelStyle={themeStyle}
      overlayClassName="quorvi-public-catalog-modal"
      backLayerId="public-catalog:customer-form"
      backLayerLabel="Datos para el pedido"
      backLayerPriority={1_040}
      {...labels}
      {...face?.dialog}
      save={saveAndGoOn}
      onClose={onClose}
    >
      {face?.introduction ?? <p className="text-muted">{describePurpose({ paymentIntent, restaurantMode })}</p>}
      <div className={face?.fieldsClassName ?? "contents"}>
        <CustomerFormFields
          {...face?.fields}
          catalog={catalog}
          values={values}
          isBrought={props.isBrought}
          onChangeField={changeField}
        />
      </div>
      {face?.consent}
      {isSending && !paymentIntent && (
        <p role="status" className="font-medium">
          Creando tu pedido y abriendo WhatsApp...
        </p>
      )}
    </SavingFormDialog>
  );
}

/** Returns why the form can't be sent. Empty when it can. */
function findRefusal(
  { ownerUid, storeId, ...catalog }: BuyerFormDialogProps["catalog"],
  values: CustomerFormValues,
): string {
  if (!ownerUid || !storeId) return "No se pudo validar la tienda. Abre de nuevo el catalogo e intenta otra vez.";
  const { email } = clearHiddenCustomerFormValues(values, catalog);
  return email && !isValidEmail(email) ? "Correo inválido. Revisa los datos antes de enviar." : "";
}

/** Compares only the answers that this catalog asks for. */
function saysSame(buyer: SavedBuyer, values: CustomerFormValues, catalog: BuyerFormDialogProps["catalog"]): boolean {
  const known = clearHiddenCustomerFormValues(getCustomerFormValues(buyer), catalog);
  return hasSameContent(describeCustomerForm(catalog, known), describeCustomerForm(catalog, values));
}

function describePurpose({
  paymentIntent,
  restaurantMode,
}: Pick<BuyerFormDialogProps, "paymentIntent" | "restaurantMode">): string {
  if (paymentIntent) {
    return restaurantMode
      ? "Completa tus datos para confirmar disponibilidad y abrir el pago seguro."
      : "Completa tus datos para validar el inventario y abrir el pago seguro.";
  }
  return restaurantMode
    ? "Completa tus datos para que el restaurante reciba el pedido a nombre del comensal."
    : "Antes de enviar el carrito por WhatsApp, completa tus datos para que la tienda reciba el pedido con cliente asociado.";
}
