/**
 * Holds the list's wording twice, once for shops and once for restaurants, and picks one set by
 * the mode. Components read texts by key and needn't know which set they got.
 */
const shopTexts = {
  empty: "No hay productos para mostrar.",
  loading: "Cargando inventario...",
  nameHeading: "Producto",
  stockHeading: "Stock",
  costHeading: "Costo",
  priceHeading: "Venta",
  unnamed: "producto",
  group: "Grupo de componentes",
  groupIsInternal: "No sale en catalogo",
  madeToOrder: "Por encargo",
  stockOfComponents: "Stock calculado por componentes",
  addStock: "Añadir stock",
  addGroupStock: "Añadir stock",
  hide: "Ocultar en catalogos",
  changeVisibility: "Cambiar catalogos visibles",
  share: "Compartir producto",
  item: "producto",
  groupItem: "producto",
};

/**
 * Typed by the shop's texts, so a key that is added there must be added here before the code
 * compiles. Some keys look redundant in a shop: groupItem equals item there, but here a group has
 * its own wording.
 */
const restaurantTexts: typeof shopTexts = {
  empty: "No hay platos, bebidas ni insumos para mostrar.",
  loading: "Cargando menú...",
  nameHeading: "Plato, bebida o insumo",
  stockHeading: "Disponibilidad",
  costHeading: "Costo unitario",
  priceHeading: "Precio",
  unnamed: "plato o bebida",
  group: "Receta / grupo de insumos",
  groupIsInternal: "No aparece en el menú",
  madeToOrder: "Preparación por encargo",
  stockOfComponents: "Porciones calculadas por receta",
  addStock: "Actualizar porciones o disponibilidad",
  addGroupStock: "Ajustar disponibilidad de insumos",
  hide: "Ocultar en menús y canales",
  changeVisibility: "Cambiar menús y canales visibles",
  share: "Compartir plato o bebida",
  item: "plato o bebida",
  groupItem: "receta o grupo de insumos",
};

/**
 * Returns one of two shared objects, so callers must not change it.
 */
export function getListTexts(restaurantMode: boolean): typeof shopTexts {
  return restaurantMode ? restaurantTexts : shopTexts;
}
