/**
 * Gives the pages of the application their wording for a restaurant, looked up by page key and
 * then by label or description. The words come as a pair read by position, Spanish at 0 and
 * English at 1, so swapping them compiles but shows the wrong language. The closing satisfies
 * makes a missing translation a type error, while as const keeps the exact keys and texts for
 * whoever uses the map. Keys are checked as plain strings, so a misspelt page isn't caught here.
 */
type Words = readonly [spanish: string, english: string];

/** A restaurant's names for the pages of the application, and what is done on each. */
export const restaurantSections = {
  restaurantHome: {
    label: ["Inicio", "Home"],
    description: ["Resumen del servicio y accesos operativos.", "The service at a glance, and the way to each task."],
  },
  pos: {
    label: ["Tomar pedido", "Take orders"],
    description: ["Crea una comanda para mesa o mostrador.", "Takes an order for a table or at the counter."],
  },
  orders: {
    label: ["Operación", "Operations"],
    description: ["Mesas, cocina, cuentas y domicilios.", "Tables, kitchen, bills and deliveries."],
  },
  inventory: {
    label: ["Menú", "Menu"],
    description: [
      "Platos, bebidas, modificadores y disponibilidad.",
      "Dishes, drinks, modifiers and what is left of them.",
    ],
  },
  suppliers: {
    label: ["Compras e insumos", "Purchasing"],
    description: ["Abastecimiento, costos y proveedores.", "Supplies, costs and suppliers."],
  },
  catalog: {
    label: ["Menú digital", "Digital menu"],
    description: ["Canales públicos, QR y pedidos online.", "Public channels, QR codes and online orders."],
  },
  crm: {
    label: ["Comensales", "Guests"],
    description: ["Preferencias, historial y fidelización.", "Preferences, history and loyalty."],
  },
  finances: {
    label: ["Caja y resultados", "Results"],
    description: ["Ingresos, jornadas y desempeño.", "Income, shifts and performance."],
  },
  admin: {
    label: ["Administración", "Administration"],
    description: ["Configuración y equipo del restaurante.", "The restaurant's settings and team."],
  },
} as const satisfies Record<string, { label: Words; description: Words }>;
