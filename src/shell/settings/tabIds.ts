import type { LucideIcon } from "lucide-react";

/** Every page of the signed-in application. A restaurant shows some of them under other names, and `restaurantHome` alone. */
export const tabIds = [
  "pos",
  "orders",
  "customOrders",
  "inventory",
  "suppliers",
  "imports",
  "finances",
  "fiados",
  "crm",
  "catalog",
  "internalChat",
  "support",
  "trends",
  "admin",
  "developer",
  "restaurantHome",
] as const;

export type TabId = (typeof tabIds)[number];

/** A page as the side menu and the bottom bar offer it. */
export interface NavTab {
  id: TabId;
  label: string;
  /** What the page is for, if its name doesn't say it. */
  description?: string;
  icon: LucideIcon;
  /** Bottom bar: something waits there. */
  hasPendingDot?: boolean;
  /** Side menu: how much waits there. */
  badge?: number;
  /** Side menu: the colour of an entry that asks for attention. */
  className?: string;
}
