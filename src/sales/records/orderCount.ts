/** Stands where a count would be of the newest sales only. */
export const READING_SALES = "Cargando ventas anteriores...";

export const countOrders = (count: number) => `${count} ${count === 1 ? "pedido" : "pedidos"}`;
