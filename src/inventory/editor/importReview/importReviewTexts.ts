/** The texts of the review of imported products. Some lack their accents, and people know them that way. */
const shopTexts = {
  leaveTitle: "Cancelar revision",
  backLayer: "Cancelar producto importado",
  skip: "Omitir solo este producto",
  // The count is the number requested at the start, not the length of the queue.
  review: (count: number) =>
    `Revisa y guarda ${count === 1 ? "el producto importado" : `los ${count} productos importados`} uno por uno.`,
  // Noun and adjective both change with the count, so the whole phrase is chosen: 1 gives
  // "producto importado pendiente".
  pending: (count: number) =>
    `${count} ${count === 1 ? "producto importado pendiente" : "productos importados pendientes"} de revisar.`,
  left: (count: number) => describeLeft(`${count} ${count === 1 ? "producto" : "productos"}`, "el producto actual"),
  undone: "Producto eliminado. Puedes volver a ingresarlo desde la importación.",
};

/**
 * The type makes the compiler demand the same texts with the same parameters as for a shop.
 */
const restaurantTexts: typeof shopTexts = {
  leaveTitle: "Cancelar revisión del menú",
  backLayer: "Cancelar plato importado",
  skip: "Omitir solo este elemento",
  review: (count) =>
    `Revisa y guarda ${count === 1 ? "el elemento importado" : `los ${count} elementos importados`} uno por uno.`,
  pending: (count) =>
    `${count} ${count === 1 ? "elemento del menú pendiente" : "elementos del menú pendientes"} de revisar.`,
  // The queue is counted in dishes or drinks, though the notices above speak of elements.
  left: (count) =>
    describeLeft(`${count} ${count === 1 ? "plato o bebida" : "platos o bebidas"}`, "el elemento actual del menú"),
  undone: "Elemento eliminado. Puedes volver a ingresarlo desde la importación.",
};

/**
 * Defined after its callers, which works because they run only once the module has loaded.
 */
const describeLeft = (left: string, current: string) =>
  `Aún quedan ${left} en la cola. Puedes omitir solo ${current} y continuar sin perder el resto.`;

export const getImportReviewTexts = (restaurantMode: boolean) => (restaurantMode ? restaurantTexts : shopTexts);
