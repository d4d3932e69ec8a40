/**
 * Keeps two sets of Spanish labels for adding stock, one for shops and one for restaurants, and
 * hands out one by a flag.
 */
const shopTexts = {
  title: "Añadir stock",
  product: "Producto",
  stock: "Stock actual",
  variant: "Variable",
  chooseVariant: "Seleccionar variable",
  variantStock: "stock",
  quantity: "Cantidad a sumar",
  save: "Guardar stock",
};

/**
 * The shop's keys are the pattern: the restaurant's texts don't compile without each of them.
 */
type AddStockTexts = typeof shopTexts;

const restaurantTexts: AddStockTexts = {
  title: "Actualizar disponibilidad",
  product: "Plato o bebida",
  stock: "Porciones disponibles",
  variant: "Presentación",
  chooseVariant: "Seleccionar presentación",
  variantStock: "disponibles",
  quantity: "Porciones a sumar",
  save: "Guardar disponibilidad",
};

export function getAddStockTexts(restaurantMode: boolean): AddStockTexts {
  return restaurantMode ? restaurantTexts : shopTexts;
}
