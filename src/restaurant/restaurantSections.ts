/** A restaurant's names for the pages of the application, in Spanish and in English. */
export const restaurantSectionLabels = {
  restaurantHome: ["Inicio", "Home"],
  pos: ["Tomar pedido", "Take orders"],
  orders: ["Operación", "Operations"],
  inventory: ["Menú", "Menu"],
  suppliers: ["Compras e insumos", "Purchasing"],
  catalog: ["Menú digital", "Digital menu"],
  crm: ["Comensales", "Guests"],
  finances: ["Caja y resultados", "Results"],
  admin: ["Administración", "Administration"],
} as const;
