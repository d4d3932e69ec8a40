/**
 * Keeps the wording for the variants of a product in two sets, one that speaks of variables for
 * shops and one that speaks of presentations for restaurants. The texts are grouped by the part of
 * the screen that shows them, such as the list, a row of it or the editor of one variant. The shop
 * set gives the type, the restaurant set is checked against it, and a single function chooses
 * between them by mode.
 */
const shopTexts = {
  list: {
    title: "Añadir variables",
    backLayer: "Variables",
    note: "Usa variables para tallas, colores, tamaños u opciones que el cliente debe escoger. ¿Vendes la caja y también por unidad? Usa «Asignar stock por componentes».",
    create: "Agregar variable",
  },
  row: {
    drag: "Arrastrar variable",
    edit: "Editar variable",
    photos: "Fotos de la variable",
    remove: "Eliminar variable",
    components: "componente(s)",
    stock: "Stock",
    price: "Venta",
  },
  editor: {
    new: "Agregar variable",
    edit: "Editar variable",
    backLayer: "Agregar variable",
    note: "Aplica los datos a la lista. Después pulsa Guardar producto para confirmar todos los cambios.",
  },
  type: { label: "Tipo de variable", create: "Crear tipo de variable" },
  name: { label: "Nombre de variable", example: "Ej: Rojo M" },
  components: {
    label: "Asignar stock por componentes a esta variable",
    description: "La disponibilidad se calculará con los componentes y cantidades configurados aquí.",
    noGroups: "Primero crea un grupo de componentes desde Inventario para configurar esta variable.",
    groups: "Grupos de componentes",
    noneChosen: "Selecciona al menos un grupo de componentes para esta variable.",
    stock: "Stock grupo",
  },
  cost: { label: "Variable con costo diferente", cost: "Costo variable", price: "Venta variable" },
  profit: "Ganancia de la variable",
  photos: { note: "Puedes agregar foto a variables.", caption: "Foto de la variable" },
};

/**
 * Derived from the shop set, so a new text is added there first. The compiler then rejects the
 * restaurant set until it has the same key in the same group.
 */
export type VariantTexts = typeof shopTexts;

/**
 * The annotation makes the compiler check the nested groups too. Without it, a key forgotten here
 * would go unnoticed until the texts are returned below.
 */
const restaurantTexts: VariantTexts = {
  list: {
    title: "Presentaciones",
    backLayer: "Presentaciones",
    note: "Usa presentaciones para tamaños, porciones o formatos que el comensal debe escoger.",
    create: "Nueva presentación",
  },
  row: {
    drag: "Arrastrar presentación",
    edit: "Editar presentación",
    photos: "Fotos de la presentación",
    remove: "Eliminar presentación",
    components: "insumo(s)",
    stock: "Disponibilidad",
    price: "Precio",
  },
  editor: {
    new: "Nueva presentación",
    edit: "Editar presentación",
    backLayer: "Presentación",
    note: "Define cómo se mostrará esta presentación en la toma de pedidos y en el menú digital.",
  },
  type: { label: "Tipo de presentación", create: "Crear tipo de presentación" },
  name: { label: "Nombre de la presentación", example: "Ej. Personal, mediana, jarra..." },
  components: {
    label: "Asignar receta de componentes a esta presentación",
    description: "La disponibilidad se calculará con los insumos que consume.",
    noGroups: "Primero crea un grupo de insumos para configurar esta presentación.",
    groups: "Grupos de insumos",
    noneChosen: "Selecciona al menos un grupo de insumos para esta presentación.",
    stock: "Existencia del insumo",
  },
  cost: {
    label: "Presentación con costo diferente",
    cost: "Costo de la presentación",
    price: "Precio de la presentación",
  },
  profit: "Margen de la presentación",
  photos: {
    note: "Puedes agregar una foto propia a cada presentación. Se verá en el menú y durante la toma del pedido.",
    caption: "Foto de la presentación",
  },
};

/**
 * Both sets live as long as the module, and each call with the same mode returns the same object.
 * The result is therefore stable between renders, but a change made to it would show up for every
 * other reader.
 */
export function getVariantTexts(restaurantMode: boolean): VariantTexts {
  return restaurantMode ? restaurantTexts : shopTexts;
}
