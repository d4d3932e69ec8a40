/**
 * Keeps two sets of wording for the recipe of a product, one for shops and one for restaurants,
 * and picks the set by mode. The shop set defines the shape that the restaurant set must match, so
 * callers read a text by its key without checking the mode.
 */
const shopTexts = {
  title: "Stock por componentes",
  intro: "Selecciona uno o varios grupos internos.",
  note: "Cada grupo seleccionado muestra sus componentes y la cantidad que este producto consume por unidad vendida.",
  createGroup: "Crear grupo de componentes",
  noneChosen: "Selecciona al menos un grupo para activar stock por componentes.",
  inVariants:
    "Este producto tiene variables. Las cantidades se asignan en el modal de variables para que cada opción descuente sus propios componentes.",
  chooseGroups: "Seleccionar grupos de componentes",
  unnamedGroup: "Grupo sin nombre",
  components: "componente(s)",
  emptyGroup: "Este grupo no tiene componentes disponibles.",
  stock: "Stock grupo",
};

/**
 * The values widen to string, so the other set may use different words but not different keys: one
 * that is missing or extra fails to compile.
 */
export type RecipeTexts = typeof shopTexts;

const restaurantTexts: RecipeTexts = {
  title: "Receta e insumos",
  intro: "Selecciona los grupos de insumos de esta receta.",
  note: "Define cuánto consume este plato o bebida de cada insumo al preparar una porción.",
  createGroup: "Crear grupo de insumos",
  noneChosen: "Selecciona al menos un grupo para descontar ingredientes de esta preparación.",
  inVariants:
    "Este plato o bebida tiene presentaciones. Define los ingredientes de cada presentación para descontar las cantidades correctas.",
  chooseGroups: "Seleccionar grupos de insumos",
  unnamedGroup: "Grupo de insumos sin nombre",
  components: "insumo(s)",
  emptyGroup: "Este grupo no tiene ingredientes o insumos disponibles.",
  stock: "Existencia disponible",
};

/**
 * Returns the shared object itself, not a copy, so callers must only read it.
 */
export function getRecipeTexts(restaurantMode: boolean): RecipeTexts {
  return restaurantMode ? restaurantTexts : shopTexts;
}
