export const countOrders = (count: number) => `${count} ${count === 1 ? "pedido" : "pedidos"}`;
