/*
 * Turns an order and the filled-in form into the request that is sent to the carriers. What the
 * form states comes first for the destination and the measures, and the order, its customer or the
 * smallest package fill the gaps. Cash on delivery is decided once, since both the declared values
 * and the request's own flag depend on it. The declared values follow different rules for a cart
 * and for a saved order.
 */
import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { getColombianNoon } from "../../core/rules/wallClock";
import {
  appliesCashOnDelivery,
  normalizeShippingChargeMode,
  resolveEnvios99Insurance,
  type ShippingChargeMode,
} from "./cashOnDelivery";
import { getGoodsCollection, getStatedValue } from "./declaredValue";
import { type Envios99QuoteForm, smallestPackage } from "./quoteForm";
import { isCartPreview, type ShippingOrder } from "./shippingOrder";
import { getOrderShippingOrigin } from "./shippingOrigin";
import { clipText, toPositiveNumber } from "./values";

interface Envios99Place {
  nombre: string;
  codigo: string;
  departamento: string;
}

/** The request to the carriers, with their field names. */
export interface Envios99QuoteRequest {
  origen: Envios99Place;
  destino: Envios99Place;
  IdTipoEntrega: number;
  IdServicio: number;
  /**
   * The value of the goods by themselves. `valorDeclarado` is the amount stated to the carrier,
   * which can be higher.
   */
  baseDeclaredValue: number;
  shippingChargeMode: ShippingChargeMode;
  valorDeclarado: number;
  peso: number;
  alto: number;
  largo: number;
  ancho: number;
  fecha: string;
  seguro99: boolean;
  seguro99plus: boolean;
  AplicaContrapago: boolean;
}

export function buildEnvios99QuoteRequest(order: ShippingOrder, form: Envios99QuoteForm): Envios99QuoteRequest {
  const customer = toFields(order.customerSnapshot);
  const origin = getOrderShippingOrigin(order, {
    city: form.origenNombre,
    code: form.origenCodigo,
    department: form.origenDepartamento,
  });
  const AplicaContrapago = appliesCashOnDelivery(order, form);
  // The city can come from the form, the order's shipping or the customer, in that order. The
  // department skips the order's shipping, and the code has no fallback at all.
  return {
    origen: { nombre: origin.city, codigo: origin.code, departamento: origin.department },
    destino: {
      nombre: clipText(firstText(form.destinoNombre, toFields(order.shipping).city, customer.city), 80),
      codigo: clipText(form.destinoCodigo, 40),
      departamento: clipText(firstText(form.destinoDepartamento, customer.department), 80),
    },
    IdTipoEntrega: 1,
    IdServicio: 1,
    ...getDeclaredValues(order, form, AplicaContrapago),
    shippingChargeMode: normalizeShippingChargeMode(form.shippingChargeMode),
    peso: toPositiveNumber(form.peso, smallestPackage.peso),
    alto: toPositiveNumber(form.alto, smallestPackage.alto),
    largo: toPositiveNumber(form.largo, smallestPackage.largo),
    ancho: toPositiveNumber(form.ancho, smallestPackage.ancho),
    fecha: formatEnvios99Date(getColombianNoon(new Date())),
    ...resolveEnvios99Insurance(order, form),
    AplicaContrapago,
  };
}

/**
 * Returns the values to declare. The goods of a cart are added up again, because it can have grown since the form was
 * filled in. The total of a saved order can't change.
 */
function getDeclaredValues(order: ShippingOrder, form: Envios99QuoteForm, isCollected: boolean) {
  const goods = getGoodsCollection(order);
  const valorDeclarado = getStatedValue(order, form.valorDeclarado, isCollected);
  // For a cart the goods are a lower limit: a stated 50000 with goods of 80000 becomes 80000,
  // while a stated 90000 stays. For a saved order the form's base value is used, and the goods
  // only stand in when it has no usable one.
  return isCartPreview(order)
    ? { baseDeclaredValue: goods, valorDeclarado: Math.max(valorDeclarado, goods) }
    : { baseDeclaredValue: toPositiveNumber(form.baseDeclaredValue, goods), valorDeclarado };
}

/** Formats a date by the device's calendar: "05-03-2026". Returns an empty text for an invalid date. */
export function formatEnvios99Date(date: Date): string {
  // Without this check the getters would return NaN and the text would be "NaN-NaN-NaN".
  if (Number.isNaN(date.getTime())) return "";
  // Months count from 0, so March is 2 and needs the 1 added before it is padded to "03".
  const [day, month] = [date.getDate(), date.getMonth() + 1].map((number) => String(number).padStart(2, "0"));
  return `${day}-${month}-${date.getFullYear()}`;
}
