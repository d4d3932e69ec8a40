import { Send } from "lucide-react";
import BuyerFormDialog, { type BuyerFormFace } from "../../catalog/storefront/cart/BuyerFormDialog";
import { ConsentBox } from "./ConsentBox";
import type { CustomerDataFormProps } from "./storefrontProps";

/** Asks who is ordering. This is the catalog's form with the texts of an online store and the buyer's consent. */
export default function PremiumCustomerDataForm(props: CustomerDataFormProps) {
  const { restaurantMode, paymentIntent } = props;
  const face: BuyerFormFace = {
    dialog: {
      title: "Completa tus datos",
      maxWidth: "sm:max-w-2xl",
      zIndex: "z-770",
      mobileFull: true,
      // Nothing is lost by closing: the typed data is still there when the dialog opens again.
      closeOnBackdrop: true,
      submitIcon: Send,
      cancelLabel: "",
    },
    introduction: (
      <div>
        <p className="font-semibold text-caption uppercase tracking-wide">Datos para tu pedido</p>
        <p className="mt-1 text-muted">{describePurpose(restaurantMode, paymentIntent)}</p>
      </div>
    ),
    consent: (
      <ConsentBox>
        {restaurantMode
          ? "Acepto compartir estos datos con el restaurante para gestionar mi pedido."
          : "Acepto compartir estos datos con la tienda para gestionar mi pedido."}
      </ConsentBox>
    ),
    fieldsClassName: "grid gap-4 sm:grid-cols-6 sm:*:col-span-6",
    fields: {
      classNames: {
        phone: "sm:col-span-3!",
        document: "sm:col-span-3!",
        neighborhood: "sm:col-span-2!",
        city: "sm:col-span-2!",
        department: "sm:col-span-2!",
      },
      getLabel: ({ id, label, state }) => FIELD_NAMES[id] ?? ((state === "optional" && OPTIONAL_NAMES[id]) || label),
    },
  };
  return <BuyerFormDialog {...props} face={face} />;
}

const FIELD_NAMES: Partial<Record<string, string>> = { phone: "WhatsApp", document: "Cédula/NIT" };
/** Used where the store doesn't require these fields. */
const OPTIONAL_NAMES: typeof FIELD_NAMES = { email: "Correo (opcional)", address: "Dirección si aplica" };

function describePurpose(restaurantMode: boolean, paymentIntent: boolean): string {
  if (restaurantMode) {
    return `El restaurante recibirá tu pedido y estos datos antes de continuar ${paymentIntent ? "al pago" : "por WhatsApp"}.`;
  }
  return `La tienda recibirá tu carrito con cliente asociado antes de continuar ${paymentIntent ? "al pago" : "por WhatsApp"}.`;
}
