/**
 * Holds the Spanish wording of the inventory in two sets of the same shape, one for shops and one
 * for restaurants, and returns one of them by a flag. Single labels are at the top level, and the
 * texts of one dialog or task are grouped under a key. Code that shows them takes the chosen set
 * as a parameter, as askToDuplicate and duplicateProduct do, and needn't know the mode. Some
 * entries are only parts of a sentence, so they have to be read together with the code that joins
 * them.
 */
const shopTexts = {
  title: "Inventario",
  search: "Buscar productos",
  searchPlaceholder: "Buscar...",
  moreActions: "Mas acciones de inventario",
  suppliers: "Proveedores",
  catalog: "Catalogo",
  alerts: "Alertas",
  pendingAlerts: "Alertas de inventario pendientes",
  create: "Nuevo",
  listGroups: "Ver grupos de componentes creados",
  countStock: "Verificacion de inventario",
  movementReport: "Informe de movimientos",
  hiddenProducts: "Ver productos ocultos",
  importCatalog: "Importar catalogo desde web o PDF",
  filterByCategory: "Filtrar inventario por categoría",
  sortHeading: "Ordenar productos",
  sortLabel: "Ordenar productos del inventario",
  productIsGone: "El producto ya no existe en Inventario.",
  deleteProduct: {
    title: "Eliminar Producto",
    msg: "¿Seguro que deseas eliminar este producto? Tendrás 10 seg para deshacer.",
  },
  duplicate: {
    title: "Duplicar producto",
    unnamed: "este producto",
    noteBegin: "Quorvi creara una copia con el nombre",
    noteEnd: "La copia reinicia stock y codigos para evitar ventas duplicadas por accidente.",
    done: "Producto duplicado",
    tooLarge: "No se pudo duplicar: el producto contiene datos demasiado pesados.",
    failed: "No se pudo duplicar el producto.",
  },
  visibility: {
    title: "Visibilidad del producto",
    unnamed: "Producto",
    note: "Marca los catálogos donde quieres ocultarlo. Puedes elegir uno, varios o todos.",
    changed: "Visibilidad del producto actualizada.",
    shownAgain: "Producto visible nuevamente en todos los catálogos.",
    failed: "No se pudo actualizar la visibilidad del producto.",
    hiddenTitle: "Productos ocultos",
    noneHidden: "No hay productos ocultos en ningún catálogo.",
  },
  welcome: {
    title: "Bienvenido al inventario",
    backLayerLabel: "Bienvenida al inventario",
    lines: [
      "Este es el centro de tus productos.",
      "Puedes crear productos normales para venderlos en caja y catalogo, o crear grupos de componentes para armar productos con stock compartido por accesorios o materiales.",
      "Puedes crear grupos al configurar el stock por componentes de un producto o desde la lista de grupos creados.",
    ],
  },
  countIntro: {
    title: "Verificación de inventario",
    backLayerLabel: "Verificación de inventario",
    lines: [
      "Vas a comparar el stock virtual de Quorvi con el stock fisico real.",
      "Puedes pausar y continuar después. Quorvi guardará el progreso local de esta tienda.",
      "Las diferencias no cambian el stock hasta que confirmes el ajuste y agregues la justificación correspondiente.",
    ],
  },
  groupsIntro: {
    title: "Grupos de componentes",
    lines: [
      "Crea inventario interno para armar productos.",
      "Un grupo de componentes guarda accesorios o materiales con stock propio. No aparece en catalogo, caja ni lista normal de productos.",
      "Luego puedes crear productos que descuenten cantidades especificas de esos componentes, incluso por variable.",
    ],
  },
  groups: {
    title: "Grupos de componentes creados",
    note: "Estos grupos son internos: no se mezclan con productos reales, no salen en catalogo y no se venden directamente.",
    create: "Crear grupo de componentes",
    empty: "Aún no hay grupos de componentes.",
    stock: "componente(s) · stock interno",
  },
  deleteGroup: {
    title: "Eliminar grupo de componentes",
    msg: "Este grupo dejará de estar disponible para nuevos productos. Tendrás 10 segundos para deshacer.",
  },
};

/**
 * The type is inferred from the shop's texts, so a new key starts there and then has to be added
 * to the restaurant's, or the code doesn't compile. The values are plain strings, which leaves the
 * wording free. The compiler doesn't compare the sets any further: the arrays called lines may
 * differ in length, and a text that no longer fits its place goes unnoticed. The tests of
 * duplicateProduct quote some shop texts word for word, so a change to those has to be made in the
 * tests too.
 */
export type InventoryTexts = typeof shopTexts;

/**
 * Some of these texts are completed elsewhere, and a new wording must still fit. In duplicate, the
 * dialog puts the copy's name and a full stop between noteBegin and noteEnd, so the first has to
 * lead up to a name and the second has to start a new sentence. The text in unnamed stands in the
 * middle of a sentence, hence its small letter and its article. After done come a colon and the
 * name, as in "Elemento del menú duplicado: Copia de Flan". The seconds for undoing a deletion are
 * written out in the messages, so they don't follow a changed duration.
 */
const restaurantTexts: InventoryTexts = {
  title: "Menú",
  search: "Buscar en el menú",
  searchPlaceholder: "Buscar en el menú...",
  moreActions: "Más acciones del menú",
  suppliers: "Compras",
  catalog: "Menú digital",
  alerts: "Disponibilidad",
  pendingAlerts: "Disponibilidad por revisar",
  create: "Nuevo plato o bebida",
  listGroups: "Ver recetas e insumos",
  countStock: "Conteo físico de menú e insumos",
  movementReport: "Movimientos de menú e insumos",
  hiddenProducts: "Ver platos y bebidas ocultos",
  importCatalog: "Importar menú desde web o PDF",
  filterByCategory: "Filtrar menú por categoría",
  sortHeading: "Ordenar menú",
  sortLabel: "Ordenar platos y bebidas del menú",
  productIsGone: "El plato, bebida o insumo ya no existe en Menú.",
  deleteProduct: {
    title: "Eliminar plato o bebida",
    msg: "¿Seguro que deseas eliminar este elemento del menú? Tendrás 10 segundos para deshacer.",
  },
  duplicate: {
    title: "Duplicar plato o bebida",
    unnamed: "este elemento del menú",
    noteBegin: "Quorvi creará una copia con el nombre",
    noteEnd: "La copia comienza sin disponibilidad para que puedas revisarla antes de publicarla.",
    done: "Elemento del menú duplicado",
    tooLarge: "No se pudo duplicar: el elemento del menú contiene datos demasiado pesados.",
    failed: "No se pudo duplicar el elemento del menú.",
  },
  visibility: {
    title: "Visibilidad en menús y canales",
    unnamed: "Plato o bebida",
    note: "Define si el elemento se muestra como agotado o si debe ocultarse en canales específicos.",
    changed: "Visibilidad del elemento actualizada.",
    shownAgain: "Elemento visible nuevamente en todos los menús y canales.",
    failed: "No se pudo actualizar la visibilidad del elemento del menú.",
    hiddenTitle: "Elementos ocultos del menú",
    noneHidden: "No hay platos o bebidas ocultos en los menús o canales.",
  },
  welcome: {
    title: "Bienvenido a tu menú",
    backLayerLabel: "Bienvenida al menú",
    lines: [
      "Este es el centro de tus platos y bebidas.",
      "Crea el menú que usa sala, cocina, caja y el canal digital. También puedes relacionar recetas e insumos para controlar costos y disponibilidad.",
      "Los ingredientes y preparaciones internas no se muestran como platos ni se venden directamente.",
    ],
  },
  countIntro: {
    title: "Conteo físico de menú e insumos",
    backLayerLabel: "Conteo físico",
    lines: [
      "Vas a comparar las existencias registradas con el conteo real de cocina.",
      "Puedes pausar y continuar después. Quorvi guardará el progreso local de este restaurante.",
      "Las diferencias no cambian las existencias hasta que confirmes el ajuste y agregues la justificación correspondiente.",
    ],
  },
  groupsIntro: {
    title: "Ingredientes y preparaciones",
    lines: [
      "Crea insumos internos para construir recetas.",
      "Agrupa ingredientes o preparaciones base con existencias propias. No aparecen en el menú digital ni como platos de caja.",
      "Después podrás indicar cuánto consume cada plato, bebida o presentación.",
    ],
  },
  groups: {
    title: "Ingredientes y preparaciones",
    note: "Estos grupos son internos: apoyan recetas, costos y disponibilidad, pero no aparecen como platos ni se venden directamente.",
    create: "Crear grupo de insumos",
    empty: "Aún no hay grupos de insumos o preparaciones.",
    stock: "insumo(s) · existencias internas",
  },
  deleteGroup: {
    title: "Eliminar grupo de insumos",
    msg: "Este grupo dejará de estar disponible para nuevas recetas. Tendrás 10 segundos para deshacer.",
  },
};

/**
 * Returns the texts of the inventory. A restaurant's inventory is its menu, so its texts speak of dishes and supplies.
 */
export function getInventoryTexts(restaurantMode: boolean): InventoryTexts {
  // Each call with the same flag returns the same object, not a copy. Its identity therefore stays
  // the same between renders, and a caller must not change it, because the change would show
  // wherever that set is used. No other state is involved, so the flag can differ from call to
  // call.
  return restaurantMode ? restaurantTexts : shopTexts;
}
