import { toText } from "../../core/rules/text";

/** The tabs that "back" can return to, and the name of each in the address: `/?open=chats`. */
export const backNavigationTabOpenValues = {
  pos: "pos",
  orders: "orders",
  customOrders: "custom-orders",
  inventory: "inventory",
  suppliers: "suppliers",
  trends: "trends",
  catalog: "catalog",
  crm: "crm",
  fiados: "fiados",
  finances: "finances",
  admin: "admin",
  developer: "developer",
  support: "support",
  internalChat: "chats",
} as const;

export type BackNavigationTab = keyof typeof backNavigationTabOpenValues;

/** The tab to which "back" leads in the end. */
export const ROOT_TAB = "pos";

/** Names that stand in older addresses and notices. */
const backNavigationTabAliases: Record<BackNavigationTab, string[]> = {
  pos: ["pos", "ventas"],
  orders: ["orders", "pedidos"],
  customOrders: ["custom-orders", "customorders", "encargos"],
  inventory: ["inventory", "inventario"],
  suppliers: ["suppliers", "proveedores"],
  trends: ["trends", "tendencias"],
  catalog: ["catalog", "catalogo"],
  crm: ["crm", "clientes"],
  fiados: ["fiados", "layaways"],
  finances: ["finances", "finanzas"],
  admin: ["admin", "administracion", "authorizations", "authorization"],
  developer: ["developer"],
  support: ["soporte", "support"],
  internalChat: ["chats", "chat", "internalchat"],
};

const tabs = Object.keys(backNavigationTabOpenValues) as BackNavigationTab[];

export function normalizeBackNavigationTab(value: unknown): BackNavigationTab | undefined {
  const text = toText(value).trim();
  const alias = text.toLowerCase().replaceAll("_", "-");
  return tabs.find((tab) => tab === text) ?? tabs.find((tab) => backNavigationTabAliases[tab].includes(alias));
}
