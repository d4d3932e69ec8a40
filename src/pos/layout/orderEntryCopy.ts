interface OrderEntry {
  /** For a table, not paid at once. */
  tableOrder: boolean;
  sellerMode: boolean;
}

/** How a restaurant's sale screen speaks of what it is being used for. */
export function getRestaurantOrderEntryCopy({ tableOrder, sellerMode }: OrderEntry) {
  return {
    workspace: tableOrder ? "Nueva comanda" : "Cobro inmediato",
    session: sellerMode ? "Mesero · Nueva comanda" : tableOrder ? "Servicio a mesa" : "Caja · Cobro directo",
    primaryAction: tableOrder ? "Elegir mesa y enviar" : "Registrar cobro",
  };
}
