/*
 * Holds the scanner's Spanish texts for shops and for restaurants, and offers two ways to get the
 * right ones. Texts known beforehand exist as two complete sets for each of the capture, the
 * review and the panel, and a function picks one by the store's mode. Messages that arise
 * elsewhere go through `applyRestaurantWording`, which replaces shop words one rule after another.
 * The sets are built once, when the module loads, and are shared by everyone who asks for them.
 */
import { invoiceReaderLimits } from "../invoiceReader/limits";

/**
 * The replacements in the order in which they apply. Longer expressions come before the shorter ones that they contain.
 */
const restaurantWordingRules = [
  ["productos nuevos", "nuevos ingredientes o preparaciones"],
  ["producto nuevo", "nuevo ingrediente o preparación"],
  ["productos", "ingredientes o preparaciones"],
  ["producto", "ingrediente o preparación"],
  ["del inventario", "de las existencias"],
  ["el inventario", "las existencias"],
  ["al inventario", "a las existencias"],
  ["inventario", "existencias"],
  ["stock", "existencias"],
  ["ventas", "pedidos"],
].map(([words, replacement = ""]) => ({
  pattern: new RegExp(`(?<![\\p{L}\\p{N}_])${words}(?![\\p{L}\\p{N}_])`, "giu"),
  replacement,
}));

/** Changes messages that were written for shops into the words of restaurants. Stored texts aren't changed. */
export function applyRestaurantWording<Value>(value: Value, restaurantMode = false): Value | string {
  // Values that aren't text come back as the same object, so a caller can pass whatever it is
  // about to show without checking it first.
  if (!restaurantMode || typeof value !== "string") return value;
  // Each rule works on the result of the one before. "Productos nuevos: 2" becomes "Nuevos
  // ingredientes o preparaciones: 2" through the first rule; if the rule for "productos" came
  // earlier, "nuevos" would be left behind the new words. No replacement contains a word that a
  // rule looks for, so texts that were already changed stay as they are.
  return restaurantWordingRules.reduce<string>(
    (text, { pattern, replacement }) => text.replace(pattern, (found) => startLike(found, replacement)),
    value,
  );
}

/**
 * Carries over the capital of the first letter only. "VENTAS" becomes "Pedidos", not "PEDIDOS",
 * and "producto nuevo" stays in lower case.
 */
function startLike(found: string, replacement: string): string {
  // A character without upper and lower case would count as a capital here. That can't happen, as
  // the words of the rules all begin with a letter.
  const isCapitalized = found.charAt(0) === found.charAt(0).toLocaleUpperCase("es-CO");
  return isCapitalized ? replacement.charAt(0).toLocaleUpperCase("es-CO") + replacement.slice(1) : replacement;
}

/**
 * The shop's set also defines which texts exist, since the type below is derived from it. A new
 * text is added here first.
 */
const shopCaptureTexts = {
  title: "Escáner inteligente de facturas",
  description:
    "La lectura prepara un borrador. No modifica inventario, ventas ni finanzas hasta que revises y confirmes en el flujo correspondiente.",
  movementLabel: "Tipo de movimiento",
  inboundDirection: "Entrada",
  outboundDirection: "Salida",
  preparingLabel: "Preparando factura",
  dropPrompt: "Arrastra una factura o selecciónala",
  processingLabel: "Procesando factura…",
  completeLabel: "Borrador preparado",
  reviewAction: "Leer y preparar revisión",
};

/**
 * Derived from the values, so the compiler reports a text that the restaurant's set lacks or has
 * in excess.
 */
type InvoiceCaptureTexts = typeof shopCaptureTexts;

const restaurantCaptureTexts: InvoiceCaptureTexts = {
  title: "Escáner de facturas de insumos",
  description:
    "La lectura prepara un borrador para revisar. No modifica existencias, pedidos ni finanzas hasta que confirmes cómo registrarla.",
  movementLabel: "Movimiento de insumos",
  inboundDirection: "Entrada de insumos",
  outboundDirection: "Consumo o salida",
  preparingLabel: "Preparando factura de insumos",
  dropPrompt: "Arrastra una factura de insumos o selecciónala",
  processingLabel: "Procesando factura de insumos…",
  completeLabel: "Borrador de insumos preparado",
  reviewAction: "Leer factura y revisar insumos",
};

/**
 * Returns the shared set itself, not a copy. The same mode gives the same object each time, so
 * callers must not change it.
 */
export const invoiceCaptureWording = (restaurantMode: boolean): InvoiceCaptureTexts =>
  restaurantMode ? restaurantCaptureTexts : shopCaptureTexts;

/**
 * The limit of the reader goes into the messages of both sets, so the number that a person reads
 * follows the one in the limits.
 */
const { maxLines } = invoiceReaderLimits;

const shopReviewTexts = {
  subtitle: "Corrige cualquier lectura dudosa antes de preparar el movimiento.",
  safety:
    "Confirmar aquí sólo devuelve datos revisados. Este componente no guarda archivos ni modifica inventario, ventas o finanzas.",
  movementLabel: "Movimiento",
  inboundDirection: "Entrada",
  outboundDirection: "Salida",
  itemHeader: "Producto",
  internalCodeHeader: "SKU",
  // The number is shown as it comes, so a caller that counts from 0 has to add 1 first.
  itemAria: (lineNumber: number) => `Producto ${lineNumber}`,
  internalCodeAria: (lineNumber: number) => `SKU ${lineNumber}`,
  emptyItems: "No se detectaron productos. Agrégalos manualmente.",
  addItem: "Agregar producto",
  lineLimit: `Limite de ${maxLines} lineas alcanzado. Quorvi nunca truncara productos silenciosamente.`,
};

/**
 * The restaurant's set and the function below share this type, so a component can take either set
 * without knowing the mode.
 */
export type InvoiceReviewTexts = typeof shopReviewTexts;

const restaurantReviewTexts: InvoiceReviewTexts = {
  subtitle: "Corrige cualquier lectura dudosa antes de preparar el movimiento de insumos.",
  safety:
    "Confirmar aquí sólo devuelve datos revisados. Este componente no guarda archivos ni modifica existencias, pedidos o finanzas.",
  movementLabel: "Movimiento de insumos",
  inboundDirection: "Entrada de insumos",
  outboundDirection: "Consumo o salida",
  itemHeader: "Ingrediente o preparación",
  internalCodeHeader: "Código interno",
  // The type of the parameter comes from `InvoiceReviewTexts`, which is why it isn't repeated
  // here.
  itemAria: (lineNumber) => `Ingrediente o preparación ${lineNumber}`,
  internalCodeAria: (lineNumber) => `Código interno ${lineNumber}`,
  emptyItems: "No se detectaron ingredientes ni preparaciones. Agrégalos manualmente.",
  addItem: "Agregar ingrediente o preparación",
  lineLimit: `Limite de ${maxLines} lineas alcanzado. Quorvi nunca truncara insumos silenciosamente.`,
};

export const invoiceReviewWording = (restaurantMode: boolean): InvoiceReviewTexts =>
  restaurantMode ? restaurantReviewTexts : shopReviewTexts;

/** A product or a variant, as it appears in a list. */
interface NamedStock {
  name: string;
  /**
   * May be missing or null. The lists then show 0, the same as for a product that has run out.
   */
  stock?: number | null;
}

/**
 * These texts cover the time after the review: the association, the choices about what the invoice
 * does, and the end.
 */
const shopPanelTexts = {
  invalidStore: "Selecciona una tienda valida para consultar el Escaner Inteligente.",
  completedDescription: "El movimiento quedó registrado. Un reintento no duplicará inventario.",
  cloudSafety:
    "Puedes enviar esta unica imagen privada a Cloud Vision. El resultado seguira siendo editable y no modificara inventario, ventas ni finanzas.",
  reviewConfirmLabel: "Confirmar revision y preparar aplicacion",
  associationDescription:
    "Cada producto requiere confirmacion explicita. Aun no se ha modificado inventario, ventas ni finanzas.",
  itemFallback: (lineNumber: number) => `Producto ${lineNumber}`,
  internalCodeLabel: "SKU",
  emptyInternalCode: "sin SKU",
  itemPickerPlaceholder: "Selecciona producto",
  // A stock of 5 reads "Arroz · stock 5" for a product named Arroz. Only null and undefined turn
  // into 0; a negative stock is shown as it is.
  itemExistence: ({ name, stock }: NamedStock) => `${name} · stock ${stock ?? 0}`,
  // Takes the variant's own name. The name of its product isn't added, so the place where it is
  // shown has to make that clear.
  variantExistence: ({ name, stock }: NamedStock) => `${name} · stock ${stock ?? 0}`,
  createItemOption: "Crear producto nuevo (confirmacion explicita)",
  unmatchedHelp: "Selecciona manualmente un producto o confirma la creacion de uno nuevo.",
  exactCodeConfirmation: "Confirmar SKU/codigo exacto",
  applicationLabel: "Aplicacion",
  inboundApplication: "Entrada de inventario y compra",
  outboundApplication: "Despacho de inventario",
  reconcileApplication: "Conciliar venta o pedido",
  paymentNone: "Solo compra e inventario",
  reconcileWithLabel: "Conciliar con",
  saleTarget: "Venta",
  orderTarget: "Pedido",
  targetIdLabel: "ID de venta o pedido",
  applyAction: "Confirmar y aplicar movimiento",
};

export type InvoiceScannerPanelTexts = typeof shopPanelTexts;

/**
 * Only the words differ from the shop's. A sale is called "Cuenta" here, while the key remains
 * `saleTarget`, so the code that uses the set needs no case for restaurants.
 */
const restaurantPanelTexts: InvoiceScannerPanelTexts = {
  invalidStore: "Selecciona un restaurante válido para consultar el escáner de facturas de insumos.",
  completedDescription: "El movimiento de insumos quedó registrado. Un reintento no duplicará existencias.",
  cloudSafety:
    "Puedes enviar esta única imagen privada a Cloud Vision. El resultado seguirá siendo editable y no modificará existencias, pedidos ni finanzas.",
  reviewConfirmLabel: "Confirmar revisión y asociar insumos",
  associationDescription:
    "Cada ingrediente o preparación requiere confirmación explícita. Aún no se han modificado existencias, pedidos ni finanzas.",
  itemFallback: (lineNumber) => `Ingrediente o preparación ${lineNumber}`,
  internalCodeLabel: "Código interno",
  emptyInternalCode: "sin código interno",
  itemPickerPlaceholder: "Selecciona ingrediente o preparación",
  // Must treat a missing stock like the shop's version does, since the shared type checks only the
  // parameters and the result, not how the text is made.
  itemExistence: ({ name, stock }) => `${name} · existencias ${stock ?? 0}`,
  variantExistence: ({ name, stock }) => `${name} · existencias ${stock ?? 0}`,
  createItemOption: "Crear nuevo ingrediente o preparación (confirmación explícita)",
  unmatchedHelp: "Selecciona manualmente un ingrediente o preparación, o confirma su creación.",
  exactCodeConfirmation: "Confirmar código interno o lote",
  applicationLabel: "Registro operativo",
  inboundApplication: "Entrada de insumos y compra",
  outboundApplication: "Consumo o salida de existencias",
  reconcileApplication: "Conciliar cuenta o pedido",
  paymentNone: "Solo compra y existencias",
  reconcileWithLabel: "Conciliar con",
  saleTarget: "Cuenta",
  orderTarget: "Pedido",
  targetIdLabel: "ID de cuenta o pedido",
  applyAction: "Confirmar movimiento de insumos",
};

/**
 * Chooses by the mode at the time of the call. A store that changes its mode gets the other texts
 * only when this is called again.
 */
export const invoiceScannerPanelWording = (restaurantMode: boolean): InvoiceScannerPanelTexts =>
  restaurantMode ? restaurantPanelTexts : shopPanelTexts;
