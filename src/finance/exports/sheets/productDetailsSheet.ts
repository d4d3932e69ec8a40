/*
 * Breaks sales down into their lines and works out a margin for each. The discount on the whole
 * sale is first shared among its lines, because a line doesn't know the others, and describeItem
 * then takes that share as a finished amount.
 */
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { toAmount } from "../../../core/rules/recordAmounts";
import { asArray, firstText } from "../../../core/rules/text";
import type { FinanceSale } from "../../records/financeRecord";
import { getRecordDate, getSaleReference, sumOf } from "./cells";

/** One row for each line of each sale. */
export function buildProductDetailRows(sales: readonly FinanceSale[]) {
  return sales.flatMap((sale) => {
    const items = asArray(sale.items).map(toFields);
    // Each line bears the discount in proportion to what it sold for: a discount of 10 on lines of
    // 60 and 40 is split into 6 and 4. When the lines add up to 0 nothing is assigned, which
    // avoids a division by zero.
    const itemTotal = sumOf(items, getLineSale);
    const discount = toAmount(sale.discountAmount);
    const ofSale = { Fecha: getRecordDate(sale), Referencia: getSaleReference(sale) };
    return items.map((item) =>
      describeItem(ofSale, item, itemTotal > 0 ? (discount * getLineSale(item)) / itemTotal : 0),
    );
  });
}

const getLineSale = ({ price, quantity }: Fields) => toAmount(price) * toAmount(quantity);

function describeItem(ofSale: { Fecha: string; Referencia: string }, item: Fields, assignedDiscount: number) {
  // The price already has the unit discount taken off, so the original price adds it back and the
  // margin doesn't subtract it again.
  const [price, quantity] = [toAmount(item.price), toAmount(item.quantity)];
  const unitDiscount = toAmount(item.unitDiscountAmount);
  // An amount for the whole line, not multiplied by the quantity. Two units at 100 that cost 50
  // each, with an assigned discount of 20 and a subsidy of 10, leave a margin of 200 - 20 - 10 -
  // 100 = 70.
  const subsidy = toAmount(item.shippingProductDiscountAmount);
  const unitCost = toAmount(item.cost) || toAmount(item.unitCost);
  const lineSale = getLineSale(item);
  const addons = asArray(item.addonsSelected).map((addon) => firstText(toFields(addon).name));
  return {
    Fecha: ofSale.Fecha,
    Referencia: ofSale.Referencia,
    Producto: firstText(item.name) || "-",
    Variante: firstText(item.variantName) || "-",
    Cantidad: quantity,
    Precio_Original_Unitario: price + unitDiscount,
    Descuento_Unitario: unitDiscount,
    Descuento_Producto_Total: unitDiscount * quantity,
    Precio_Venta_Unitario: price,
    Venta_Producto: lineSale,
    Descuento_General_Asignado: assignedDiscount,
    Subsidio_Logistico: subsidy,
    Costo_Unitario: unitCost,
    Capital_Costo: unitCost * quantity,
    Margen_Producto: lineSale - assignedDiscount - subsidy - unitCost * quantity,
    Adiciones: addons.filter(Boolean).join(", "),
    Nota: "Adiciones incluidas en precio/costo. Margen antes de extras y ajustes del canal. No sumar a Ventas.",
  };
}
