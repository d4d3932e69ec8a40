import type { StockConflict } from "../../../goods/stock/stockConflicts";

/** Why stock can't be moved, in the words of the screen that asked. */
export interface StockRefusals {
  /** The name for a record that the device doesn't know. */
  fallbackName?: string;
  /** The text for a product that the cloud has deleted. */
  describeMissing(name: string): string;
  describeShortage(conflict: StockConflict): string;
  /** The text for a product whose record is broken, or another store's. */
  describeInvalid(name: string): string;
}

export const shopRefusals: StockRefusals = {
  describeMissing: (name) =>
    `${name} ya no existe en el inventario sincronizado. Quorvi actualizó este dispositivo; revisa el carrito antes de vender.`,
  describeShortage: ({ name }) => `${name} no tiene stock suficiente en el inventario sincronizado.`,
  describeInvalid: (name) =>
    `${name || "Inventario"} no se pudo preparar para guardar: producto o grupo sin permisos, sin storeId de esta tienda o sin cambios válidos.`,
};

export const restaurantRefusals: StockRefusals = {
  fallbackName: "Plato, bebida o grupo de insumos",
  describeMissing: (name) =>
    `${name} ya no existe en el menú sincronizado. Quorvi actualizó este dispositivo; revisa el pedido antes de cobrar.`,
  describeShortage: ({ name }) => `${name} no tiene disponibilidad suficiente según Menú.`,
  describeInvalid: (name) =>
    `${name || "Menú"} no se pudo preparar para guardar: plato o grupo de insumos sin permisos, sin storeId de este restaurante o sin cambios válidos.`,
};
