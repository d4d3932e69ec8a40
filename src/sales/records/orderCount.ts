/** Shown in place of a count while only the newest sales are loaded. */
export const READING_SALES = "Cargando ventas anteriores...";

export const countOrders = (count: number) => `${count} ${count === 1 ? "pedido" : "pedidos"}`;
