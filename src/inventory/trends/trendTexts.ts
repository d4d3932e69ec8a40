/**
 * Holds the Spanish wording for the product trends in two sets, one that speaks of products and
 * sales, the other of dishes and collected bills. The shop set doubles as the model for the type,
 * and a caller picks a set with one flag and then reads the same keys from either.
 */
const shopTexts = {
  title: "Tendencias de productos",
  note: "Rotación, ventas, margen, ganancia y capital invertido por producto.",
  back: "Volver a inventario",
  // One alone takes the singular: 1 gives "1 venta registrada en el periodo", while 0 and 2 both
  // take "ventas registradas".
  countSales: (count: number) => `${count} ${count === 1 ? "venta registrada" : "ventas registradas"} en el periodo`,
  noSales: "No hay ventas registradas en este periodo. Puedes consultar otro periodo con las flechas.",
  noProducts: "Agrega productos para ver tendencias.",
  unnamed: "Producto",
  rotation: "Rotación",
  soldUnits: "Unidades",
  salesCount: "Ventas",
  revenue: "Valor ventas",
  profit: "Ganancia",
  stockCapital: "Capital stock",
  averageMonthlySales: "Prom. ventas/mes",
  averageMonthlyProfit: "Prom. ganancia/mes",
};

/**
 * Derived from the shop texts, so a key added there doesn't compile until the restaurant texts
 * have it too.
 */
export type TrendTexts = typeof shopTexts;

const restaurantTexts: TrendTexts = {
  title: "Tendencias del menú",
  note: "Demanda, ingresos, margen y costo de existencias por plato o bebida.",
  back: "Volver al menú",
  countSales: (count) => `${count} ${count === 1 ? "cuenta cobrada" : "cuentas cobradas"} en el periodo`,
  noSales: "No hay cuentas cobradas en este periodo. Puedes consultar otro periodo con las flechas.",
  noProducts: "Agrega platos y bebidas para ver tendencias.",
  unnamed: "Plato o bebida",
  rotation: "Demanda",
  soldUnits: "Porciones / unidades",
  salesCount: "Cuentas",
  revenue: "Ingresos",
  profit: "Utilidad",
  stockCapital: "Costo de existencias",
  averageMonthlySales: "Prom. ingresos/mes",
  averageMonthlyProfit: "Prom. utilidad/mes",
};

export function getTrendTexts(restaurantMode: boolean): TrendTexts {
  return restaurantMode ? restaurantTexts : shopTexts;
}
