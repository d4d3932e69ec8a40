/*
 * Describes the areas of the operations board, and works out which of them a person may open and
 * how many open orders there are for each. An area's `capability` is the right that
 * `listAllowedAreas` asks for, and its `source` is the key under which `countOpenOrders` keeps its
 * number. `findArea` then settles on one of the allowed areas.
 */
import { ChefHat, Landmark, type LucideIcon, PackageCheck, Truck, Utensils } from "lucide-react";
import { hasLeftKitchen, isOrderOver, type OrderSourceFilter } from "../orders/orderQueue";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import {
  isOperationAllowed,
  type OperationCapability,
  type RestaurantOperationCapabilities,
} from "../staff/operationCapabilities";
import type { OperationArea } from "./boardView";

export interface AreaDescription {
  id: OperationArea;
  icon: LucideIcon;
  label: string;
  /**
   * Areas can share a right: whoever has `cashier` gets the orders as well as the pickups.
   */
  capability: OperationCapability;
  /** The orders that it is for. */
  source: keyof OrderCounts;
  title: string;
  queueTitle: string;
  description: string;
  emptyText: string;
}

/**
 * Stands apart from the list because `findArea` also falls back on it when no area is allowed.
 * Being handed this one is therefore no proof that the person has the right to it.
 */
const cashierView: AreaDescription = {
  id: "cashier",
  icon: Landmark,
  label: "Pedidos",
  capability: "cashier",
  source: "all",
  title: "Pedidos",
  queueTitle: "Pedidos y cuentas por atender",
  description: "Revisa cobros, cuentas abiertas y pedidos que necesitan una decisión de caja.",
  emptyText: "No hay pedidos pendientes de caja.",
};

/**
 * The order matters: `listAllowedAreas` keeps it, and `findArea` takes the first one left when the
 * chosen area isn't allowed.
 */
export const RESTAURANT_OPERATION_VIEWS: readonly AreaDescription[] = [
  cashierView,
  {
    id: "kitchen",
    icon: ChefHat,
    label: "Cocina",
    capability: "kitchen",
    source: "kitchen",
    title: "Cocina",
    queueTitle: "Preparaciones en curso",
    description: "Prioriza comandas por hora de llegada, estación y tiempo comprometido.",
    emptyText: "No hay comandas pendientes en esta vista.",
  },
  {
    id: "tables",
    icon: Utensils,
    label: "Mesas",
    capability: "tablesView",
    source: "table",
    title: "Mesas y servicio",
    queueTitle: "Órdenes de mesa",
    description: "Atiende solicitudes, ocupación y órdenes activas de la sala.",
    emptyText: "No hay órdenes de mesa pendientes.",
  },
  {
    id: "delivery",
    icon: Truck,
    label: "Domicilios",
    capability: "delivery",
    source: "delivery",
    title: "Domicilios",
    queueTitle: "Domicilios por gestionar",
    description: "Asigna entregas y confirma cada despacho o entrega a la persona destinataria.",
    emptyText: "No hay domicilios pendientes.",
  },
  {
    id: "pickup",
    icon: PackageCheck,
    label: "Para llevar",
    capability: "cashier",
    source: "pickup",
    title: "Entrega / para llevar",
    queueTitle: "Pedidos para entregar",
    description: "Entrega los pedidos listos para recoger y confirma su pago o cierre.",
    emptyText: "No hay pedidos para llevar pendientes.",
  },
];

export const listAllowedAreas = (capabilities: RestaurantOperationCapabilities | undefined): AreaDescription[] =>
  RESTAURANT_OPERATION_VIEWS.filter(({ capability }) => isOperationAllowed(capabilities, capability));

/** The one that somebody chose, as long as they may see it; else their first. */
export const findArea = (chosen: OperationArea, allowed: readonly AreaDescription[]): AreaDescription =>
  allowed.find(({ id }) => id === chosen) ?? allowed[0] ?? cashierView;

export type OrderCounts = Record<OrderSourceFilter | "kitchen", number>;

/** Counts all open orders, whatever the board shows of them. */
export function countOpenOrders(orders: readonly RestaurantOrder[]): OrderCounts {
  // The numbers overlap and don't add up to `all`. A table's order that is still being cooked and
  // a delivery that has left the kitchen give `all` 2, `table` 1, `delivery` 1 and `kitchen` 1.
  const counts: OrderCounts = { all: 0, kitchen: 0, table: 0, pickup: 0, delivery: 0 };
  for (const order of orders) {
    const { restaurantSource } = order;
    // Has to come before the counting: "unknown" is no key of the counts, and adding to it would
    // make NaN. Such an order is left out of `all`, too.
    if (restaurantSource === "unknown" || isOrderOver(order)) continue;
    counts.all += 1;
    counts[restaurantSource] += 1;
    if (!hasLeftKitchen(order)) counts.kitchen += 1;
  }
  return counts;
}
