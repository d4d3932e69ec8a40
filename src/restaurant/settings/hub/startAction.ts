import type { RestaurantHub } from "./restaurantHub";

interface StartAction {
  /** The text of the card and of its button. */
  label: string;
  description: string;
  /** What the button does. Missing while something is awaited. */
  action?: "chooseModel" | "publishMenu" | "checkAgain" | "loadTables" | "createTable";
}

/** The one next step of a restaurant that wants to begin. */
export function getStartAction({
  capabilities,
  catalogId,
  server,
  tables: { status, tables },
}: Pick<RestaurantHub, "capabilities" | "catalogId" | "server" | "tables">): StartAction {
  if (!capabilities.tableService) {
    return {
      label: "Activar servicio a mesa",
      description: "Elige un modelo con mesas o activa esta capacidad antes de crear QR.",
      action: "chooseModel",
    };
  }
  if (!catalogId) {
    return {
      label: "Publicar menú digital",
      description: "El QR necesita un menú publicado para identificar la mesa.",
      action: "publishMenu",
    };
  }
  if (server.isChecking) {
    return {
      label: "Comprobando conexión…",
      description: "En unos segundos sabrás si ya puedes generar pedidos QR.",
    };
  }
  if (!server.transactionalOrdering) {
    return {
      label: "Volver a comprobar",
      description: "La configuración está protegida hasta confirmar el servicio de pedidos.",
      action: "checkAgain",
    };
  }
  if (status === "loading") {
    return {
      label: "Consultando mesas…",
      description: "Estamos preparando la información de este restaurante.",
    };
  }
  if (status === "error") {
    return {
      label: "Reintentar consulta",
      description: "No fue posible consultar las mesas. Puedes intentarlo de nuevo sin duplicar datos.",
      action: "loadTables",
    };
  }
  const count = tables.length;
  if (count === 0) {
    return {
      label: "Crear primera mesa",
      description: "Solo pide el código, nombre, salón y capacidad.",
      action: "createTable",
    };
  }
  return {
    label: "Agregar otra mesa",
    description: count === 1 ? "1 mesa está lista para operar." : `${count} mesas están listas para operar.`,
    action: "createTable",
  };
}
