/*
 * Holds the wording of the sales history for shops and for restaurants, and reads the parts of a
 * sale that several views show alike. Callers pick one set of texts by mode and take single words
 * from it, so the views need few mode checks of their own. The readers turn loosely filled records
 * into plain text and numbers, with fallbacks for empty fields.
 */
import { toFields } from "../../../core/rules/cloudValues";
import { formatMoney } from "../../../core/rules/money";
import { toAmount } from "../../../core/rules/recordAmounts";
import { firstText } from "../../../core/rules/text";
import type { FinanceSale } from "../../records/financeRecord";
import { getRestaurantAccountName } from "../restaurantChannels";

/** Shops and restaurants use different words for the same things. */
const SHOP_TEXTS = {
  historyLayer: "Historial de ventas",
  historyTitle: "Historial de Ventas",
  customer: "Cliente",
  customerHint: "Nombre o documento",
  seller: "Vendedor",
  sellerHint: "Cajero o admin",
  count: "Ventas filtradas",
  total: "Valor vendido",
  profit: "Ganancia",
  netProfit: "Ganancia neta",
  realProfit: "Ganancia real",
  noSales: "No hay ventas con esos filtros.",
  shipping: "Envío",
  items: "Items",
  cost: "Capital",
  detail: "Detalle de venta",
  cashier: "Cajero",
  subtotal: "Subtotal productos",
  detailCost: "Capital/costo",
};

/**
 * Typed after the shop's texts, so a word added there doesn't compile until it has a counterpart
 * here.
 */
const RESTAURANT_TEXTS: typeof SHOP_TEXTS = {
  historyLayer: "Historial de cobros",
  historyTitle: "Historial de cobros y pedidos",
  customer: "Comensal / cliente",
  customerHint: "Nombre, mesa o documento",
  seller: "Responsable",
  sellerHint: "Mesero, caja o admin",
  count: "Cuentas cobradas",
  total: "Total cobrado",
  profit: "Utilidad",
  netProfit: "Utilidad neta",
  realProfit: "Utilidad real",
  noSales: "No hay cobros o pedidos con esos filtros.",
  shipping: "Canal",
  items: "Ítems del pedido",
  cost: "Costo registrado",
  detail: "Detalle del cobro",
  cashier: "Responsable",
  subtotal: "Subtotal del pedido",
  detailCost: "Costo registrado",
};

/**
 * Returns one of two shared objects and not a copy, so callers must only read from it.
 */
export const getSaleTexts = (restaurantMode: boolean) => (restaurantMode ? RESTAURANT_TEXTS : SHOP_TEXTS);

/**
 * The fallback "Cliente Final" belongs to the shop branch alone, because || binds more tightly
 * than the conditional. In restaurant mode the name is whatever getRestaurantAccountName returns.
 */
export function getBuyerName(sale: FinanceSale, restaurantMode: boolean): string {
  return restaurantMode ? getRestaurantAccountName(sale) : firstText(sale.customerName) || "Cliente Final";
}

/**
 * A sale without an order number is known by its id.
 */
export const getSaleNumber = ({ orderNumber, id }: FinanceSale) => firstText(orderNumber, id);

/** What the buyer paid for shipping, and the city it went to. */
export function readShipping(sale: FinanceSale) {
  // The extra profit is passed on unconverted, unlike the amount. The shop's detail needs to tell
  // a recorded value from a missing one, and derives the extra itself in the second case.
  const { enabled, amount, city, extraProfitAmount } = toFields(sale.shipping);
  return { isEnabled: Boolean(enabled), amount: toAmount(amount), city: firstText(city), extraProfitAmount };
}

/** Such as "$ 9.000 Cali". */
export const joinCity = (amount: number, city: string, between = " ") =>
  formatMoney(amount) + (city && `${between}${city}`);
