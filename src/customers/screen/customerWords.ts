/** Restaurants have diners, all other stores have customers. */
const retail = {
  one: "cliente",
  many: "clientes",
  One: "Cliente",
  title: "Clientes",
  general: "General",
  product: "Producto",
  noMethod: "Sin método",
  history: "Historial de compras",
  noHistory: "No hay compras registradas.",
};

/**
 * Takes its keys from the retail words, so a key added there has to be given to restaurants too
 * before this compiles.
 */
export type CustomerWords = typeof retail;

const restaurant: CustomerWords = {
  one: "comensal",
  many: "comensales",
  One: "Comensal",
  title: "Comensales",
  general: "Comensal general",
  product: "Plato o bebida",
  noMethod: "Pedido",
  history: "Visitas y pedidos",
  noHistory: "Aún no hay visitas o pedidos registrados.",
};

/**
 * Returns one of two shared objects, so changing a word would change it everywhere.
 */
export const getCustomerWords = (restaurantMode: boolean): CustomerWords => (restaurantMode ? restaurant : retail);
