import type { RestaurantHub } from "../settings/hub/restaurantHub";

/** A table's code opens a menu that takes orders: without one it would lead nowhere. */
export const canCreateTables = ({ catalogId, server }: Pick<RestaurantHub, "catalogId" | "server">): boolean =>
  catalogId !== "" && server.transactionalOrdering;
