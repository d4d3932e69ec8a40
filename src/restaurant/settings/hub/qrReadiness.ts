import type { RestaurantHub } from "./restaurantHub";

export interface QrReadiness {
  state: "ready" | "checking" | "warning";
  label: string;
  description: string;
}

/** Whether guests can order by the codes on their tables. */
export function getQrReadiness({ catalogId, server }: Pick<RestaurantHub, "catalogId" | "server">): QrReadiness {
  if (!catalogId) {
    return {
      state: "warning",
      label: "Menú digital pendiente",
      description: "Publica el menú para generar los QR de mesa.",
    };
  }
  if (server.isChecking) {
    return {
      state: "checking",
      label: "Comprobando pedidos QR",
      description: "Quorvi está verificando la conexión segura del restaurante.",
    };
  }
  if (server.transactionalOrdering) {
    return {
      state: "ready",
      label: "Pedidos QR disponibles",
      description: server.authoritativeDeliveryQuotes
        ? "Mesas y domicilios verificados."
        : "Mesas verificadas; domicilios requieren completar Maps.",
    };
  }
  return {
    state: "warning",
    label: "Pedidos QR protegidos",
    description: "La configuración se conserva, pero no se recibirán pedidos hasta verificar el servicio.",
  };
}
