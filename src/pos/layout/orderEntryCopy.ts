interface OrderEntry {
  /** True for a table's order, which isn't paid at once. */
  tableOrder: boolean;
  sellerMode: boolean;
}

/** The texts of a restaurant's sale screen for its present use. */
export function getRestaurantOrderEntryCopy({ tableOrder, sellerMode }: OrderEntry) {
  return {
    workspace: tableOrder ? "Nueva comanda" : "Cobro inmediato",
    session: sellerMode ? "Mesero · Nueva comanda" : tableOrder ? "Servicio a mesa" : "Caja · Cobro directo",
    primaryAction: tableOrder ? "Elegir mesa y enviar" : "Registrar cobro",
  };
}
