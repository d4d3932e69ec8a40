/*
 * Finds the first thing that keeps a parcel from being quoted or sent, and returns it as a Spanish
 * message. An empty text means that nothing was found, so callers can test the result directly.
 * The form check runs on its own before a quote, and again within the readiness check, which first
 * wants a chosen quote and then looks at the customer. Where several things are wrong, the order
 * of the checks decides which message is shown.
 */
import { toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, removeAccents } from "../../core/rules/text";
import { isGeneralCustomer } from "../../customers/customerList";
import { appliesCashOnDelivery } from "./cashOnDelivery";
import { describeCollectionMinimum, envios99MinimumDeclaredValue } from "./declaredValue";
import { isAddressDelivery } from "./deliveryTypes";
import { getDestinationAddress, getRecipientPhone } from "./orderCustomer";
import { type Envios99QuoteForm, smallestPackage } from "./quoteForm";
import { isCartPreview, type ShippingOrder } from "./shippingOrder";
import { clipText, toPositiveNumber } from "./values";

/** Returns what has to be corrected before carriers can be asked, or an empty text. */
export function validateEnvios99QuoteForm(form: Envios99QuoteForm, order: ShippingOrder): string {
  const isCart = isCartPreview(order);
  const isTooCheap = Math.round(toPositiveNumber(order.total)) < envios99MinimumDeclaredValue;
  // This comes before the address checks, so a cart that is too small to collect is reported
  // before anybody fills in the rest. An empty cart skips it.
  if (isCart && isTooCheap && asArray(order.items).length > 0 && appliesCashOnDelivery(order, form)) {
    return describeCollectionMinimum("Tu carrito tiene");
  }
  const isMissing = (field: keyof Envios99QuoteForm) => !clipText(form[field]);
  if (isMissing("origenAddress")) return "Completa la direccion de bodega antes de cotizar.";
  if (isMissing("origenNombre") || isMissing("origenCodigo")) {
    return "Completa la ciudad de origen de la bodega antes de cotizar.";
  }
  if (isMissing("destinoNombre") || isMissing("destinoCodigo")) return "Selecciona la ciudad destino antes de cotizar.";
  if (!isCart && !toPositiveNumber(form.valorDeclarado)) return "Ingresa un valor declarado valido antes de cotizar.";
  return getPackageError(form) || getEnvios99ContentsError(form.diceContener);
}

function getPackageError({ peso, largo, ancho, alto }: Envios99QuoteForm): string {
  if (!toPositiveNumber(peso)) return "Ingresa el peso del paquete antes de cotizar.";
  if (![largo, ancho, alto].every((side) => toPositiveNumber(side))) {
    return "Ingresa largo, ancho y alto del paquete antes de cotizar.";
  }
  // Both checks above have passed, so the measures are positive numbers here. One limit serves all
  // three sides, because smallestPackage has 10 for each. The message repeats the limits as fixed
  // text, so they have to change together.
  const isTooSmall =
    Number(peso) < smallestPackage.peso || [largo, ancho, alto].some((side) => Number(side) < smallestPackage.largo);
  return isTooSmall ? "Las medidas deben ser minimo 1kg y 10x10x10cm." : "";
}

const envios99RestrictedContentWords: readonly string[] = [
  "bomba",
  "explosivo",
  "polvora",
  "municion",
  "arma",
  "combustible",
  "gasolina",
  "aerosol",
];
/**
 * Only whole words match: "arma de juguete" is found, but "alarma" isn't. The list has to stay in
 * lower case and without accents, because the text is brought into that form before the test.
 */
const restrictedWord = new RegExp(`\\b(${envios99RestrictedContentWords.join("|")})\\b`);

/** Checks the description of the contents, because carriers return parcels whose contents sound dangerous. */
export function getEnvios99ContentsError(contents: unknown): string {
  const text = removeAccents(clipText(contents, 160).toLowerCase());
  if (!text) return "Describe claramente que contiene el paquete antes de generar guia 99Envios.";
  return restrictedWord.test(text)
    ? `La descripcion "${clipText(contents, 80)}" puede ser rechazada por 99Envios o la transportadora como mercancia restringida. Cambia "Dice contener" por una descripcion comercial clara y segura antes de generar guia.`
    : "";
}

/** Returns why an order can't be sent with the chosen carrier yet, or an empty text when it can. */
export function getEnvios99OrderReadinessError(
  form: Envios99QuoteForm,
  quoteSnapshot: unknown,
  order: ShippingOrder,
  currentCustomer?: unknown,
): string {
  const { quoteId, providerQuoteId, quoteRequest } = toFields(quoteSnapshot);
  if (!quoteId && !providerQuoteId) return "Cotiza y selecciona una transportadora antes de procesar el pedido.";
  // The form can be edited after its quote was chosen, so having a quote doesn't prove that the
  // form is still complete.
  const formError = validateEnvios99QuoteForm(form, order);
  if (formError) return formError;
  // A customer passed in replaces the order's snapshot as a whole. Fields that they lack aren't
  // filled in from it.
  const customer = toFields(currentCustomer ?? order.customerSnapshot);
  if (!customer.id || isGeneralCustomer(customer)) {
    return "Selecciona o crea un cliente real para pedidos con envio.";
  }
  if (!getRecipientPhone(order, customer)) {
    return "El cliente debe tener telefono para pedidos contra entrega y envios.";
  }
  if (!firstText(customer.city, toFields(order.shipping).city, form.destinoNombre) || !clipText(form.destinoCodigo)) {
    return "El cliente debe tener ciudad destino para pedidos con envio.";
  }
  const needsAddress = isAddressDelivery(form, quoteRequest);
  // The order gets the customer checked above, so that the address is looked up for the same
  // person as the phone.
  return needsAddress && !getDestinationAddress(form, { ...order, customerSnapshot: customer })
    ? "El cliente debe tener direccion para pedidos con entrega en direccion."
    : "";
}
