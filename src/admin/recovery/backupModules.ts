/*
 * Defines which backup files can be made and which tables belong in each. One constant list
 * carries the wording for shops and for restaurants, and the exported function picks one of the
 * two for each entry.
 */
import { Boxes, Database, type LucideIcon, ShoppingBag, Users, Wallet } from "lucide-react";
import type { BackupSource } from "../../local-first/backup/backupSources";

export interface BackupModule {
  id: "global" | "inventory" | "customers" | "orders" | "finance";
  label: string;
  icon: LucideIcon;
  /** The tables that the file contains. When missing, it contains the whole store. */
  stores?: readonly BackupSource[];
}

interface NamedModule extends BackupModule {
  restaurantLabel: string;
}

/**
 * A partial file holds just the tables named here, so a new table stays out of these four until it
 * is listed.
 */
const modules: readonly NamedModule[] = [
  { id: "global", label: "Backup global", restaurantLabel: "Respaldo completo", icon: Database },
  {
    id: "inventory",
    label: "Inventario",
    restaurantLabel: "Menú e insumos",
    icon: Boxes,
    stores: ["inventory", "categories"],
  },
  {
    id: "customers",
    label: "Clientes y fiados",
    restaurantLabel: "Comensales",
    icon: Users,
    stores: ["customers", "layaways"],
  },
  {
    id: "orders",
    label: "Pedidos y ventas",
    restaurantLabel: "Pedidos y cobros",
    icon: ShoppingBag,
    stores: ["orders", "ordersPending", "sales", "salesPending", "carts"],
  },
  {
    id: "finance",
    label: "Finanzas",
    restaurantLabel: "Caja y resultados",
    icon: Wallet,
    stores: ["finances", "shifts", "discount_requests", "authorization_logs"],
  },
];

/** Lists the files that a person can create, with the labels for shops or for restaurants. */
export function getAdminBackupModules(restaurantMode: boolean): BackupModule[] {
  // Taking restaurantLabel out keeps it from the callers, and label follows the spread so that it
  // wins: "customers" reads "Comensales" for a restaurant and "Clientes y fiados" for a shop. The
  // entries are copies, so the shared list stays unchanged.
  return modules.map(({ restaurantLabel, ...module }) => ({
    ...module,
    label: restaurantMode ? restaurantLabel : module.label,
  }));
}
