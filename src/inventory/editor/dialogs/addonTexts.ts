/**
 * Holds all wording for the optional extras of a product, once for shops and once for restaurants.
 * Both sets have the same shape, grouped by the place where the texts appear: list, row, editor,
 * photos and copying. A caller asks for the set that fits the store's mode and reads the texts by
 * key, without having to know which of the two it got.
 */
const shopTexts = {
  list: {
    title: "Añadir Opcionales",
    backLayer: "Opcionales",
    note: "Los opcionales son extras que el cliente puede sumar al producto.",
    create: "Agregar opcional",
    copy: "Añadir de otro producto",
    several: "Permitir escoger varios opcionales",
    severalNote: "Si esta apagado, el catalogo permite un solo opcional a la vez.",
  },
  row: {
    drag: "Arrastrar opcional",
    edit: "Editar opcional",
    photos: "Fotos del opcional",
    remove: "Eliminar opcional",
  },
  editor: {
    new: "Agregar opcional",
    edit: "Editar opcional",
    backLayer: "Agregar opcional",
    note: "Completa solo los datos de este opcional. Al guardar vuelve a la lista del producto.",
    example: "Ej: Empaque regalo",
    type: "Tipo de opcional",
    price: "Venta",
    profit: "Ganancia del opcional",
  },
  photos: { note: "Puedes agregar foto a opcionales.", caption: "Foto del opcional" },
  copy: {
    title: "Añadir de otro producto",
    backLayer: "Importar opcionales",
    search: "Buscar producto, categoría u opcional",
    note: "Selecciona un producto y luego marca uno o varios opcionales. Puedes cambiar de producto sin perder la selección.",
    products: "Productos con opcionales",
    unnamed: "Producto",
    count: "opcional(es)",
    empty: "No encontramos productos con opcionales",
    emptyNote: "Prueba otra búsqueda o crea opcionales en otro producto primero.",
    parts: "Opcionales para importar",
    back: "Productos",
    instruction: "Marca los opcionales que deseas copiar.",
    noneChosen: "Elige un producto",
    noneChosenNote: "Sus opcionales aparecerán aquí.",
    chosenElsewhere: "Ya está seleccionado desde otro producto",
    nothingNew: "Los opcionales seleccionados ya están añadidos.",
    done: "opcional(es) añadido(s) al producto.",
  },
};

/**
 * Derived from the shop's texts, which makes them the model for the other set. The values widen to
 * plain strings, so the wording may differ while the keys may not. A key added above is a type
 * error in the restaurant's texts until it is added there too.
 */
export type AddonTexts = typeof shopTexts;

/**
 * The annotation makes the compiler report a missing key as well as one that the shop's texts
 * don't have. A text for restaurants alone therefore needs a counterpart for shops.
 */
const restaurantTexts: AddonTexts = {
  list: {
    title: "Adiciones y extras",
    backLayer: "Adiciones",
    note: "Configura salsas, acompañamientos, toppings o extras que el comensal puede sumar al pedido.",
    create: "Nueva adición",
    copy: "Copiar de otro plato o bebida",
    several: "Permitir escoger varias adiciones",
    severalNote: "Si está apagado, el comensal o el mesero podrá elegir una sola adición.",
  },
  row: {
    drag: "Arrastrar adición",
    edit: "Editar adición",
    photos: "Fotos de la adición",
    remove: "Eliminar adición",
  },
  editor: {
    new: "Nueva adición",
    edit: "Editar adición",
    backLayer: "Adición",
    note: "Define el nombre y el precio que verán el equipo y el comensal al tomar el pedido.",
    example: "Ej. Aguacate, queso extra...",
    type: "Tipo de adición",
    price: "Precio",
    profit: "Margen de la adición",
  },
  photos: {
    note: "Puedes agregar una foto a cada adición. Se verá en el menú y durante la toma del pedido.",
    caption: "Foto de la adición",
  },
  copy: {
    title: "Copiar adiciones",
    backLayer: "Copiar adiciones",
    search: "Buscar plato, categoría o adición",
    note: "Selecciona un plato o bebida y marca las adiciones que deseas reutilizar. Puedes cambiar de plato sin perder la selección.",
    products: "Platos con adiciones",
    unnamed: "Plato o bebida",
    count: "adición(es)",
    empty: "No encontramos platos con adiciones",
    emptyNote: "Prueba otra búsqueda o crea adiciones en otro plato primero.",
    parts: "Adiciones para copiar",
    back: "Platos y bebidas",
    instruction: "Marca las adiciones que deseas copiar.",
    noneChosen: "Elige un plato o bebida",
    noneChosenNote: "Sus adiciones aparecerán aquí.",
    chosenElsewhere: "Ya está seleccionado desde otro plato",
    nothingNew: "Las adiciones seleccionadas ya están incluidas.",
    done: "adición(es) añadida(s) al plato o bebida.",
  },
};

/**
 * The single way to the texts from other modules, as neither set is exported.
 */
export function getAddonTexts(restaurantMode: boolean): AddonTexts {
  // Hands out the shared object itself and not a copy, so callers must only read it. In return,
  // repeated calls with the same mode give the same object, and a render doesn't create new texts.
  return restaurantMode ? restaurantTexts : shopTexts;
}
