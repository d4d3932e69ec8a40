import { expect, test } from "vitest";
import type { AdministeredTable } from "../../tables/tableRecord";
import { getOperatingModelDefaults, type RestaurantOperatingModel } from "../operatingModel";
import { getQrReadiness } from "./qrReadiness";
import { getStartAction } from "./startAction";

interface Situation {
  model?: RestaurantOperatingModel;
  catalogId?: string;
  isChecking?: boolean;
  takesOrders?: boolean;
  status?: "loading" | "ready" | "error";
  tables?: number;
}

function describe({ model, catalogId = "fogon", isChecking = false, takesOrders = true, ...list }: Situation) {
  const { status = "ready", tables = 0 } = list;
  const server = { transactionalOrdering: takesOrders, authoritativeDeliveryQuotes: false, advancedOperations: false };
  const hub = {
    capabilities: getOperatingModelDefaults(model).capabilities,
    catalogId,
    server: { ...server, isChecking, checkAgain: () => {} },
    tables: {
      status,
      tables: Array<AdministeredTable>(tables).fill({} as AdministeredTable),
      load: async () => {},
      change: () => {},
    },
  };
  const { label, description, action = "nothing" } = getStartAction(hub);
  return { step: `${label}: ${action}`, description, readiness: getQrReadiness(hub).label };
}

test.each<Situation & { step: string; readiness: string }>([
  {
    model: "delivery_first",
    catalogId: "",
    step: "Activar servicio a mesa: chooseModel",
    readiness: "Menú digital pendiente",
  },
  { catalogId: "", step: "Publicar menú digital: publishMenu", readiness: "Menú digital pendiente" },
  { isChecking: true, step: "Comprobando conexión…: nothing", readiness: "Comprobando pedidos QR" },
  { takesOrders: false, step: "Volver a comprobar: checkAgain", readiness: "Pedidos QR protegidos" },
  { status: "loading", step: "Consultando mesas…: nothing", readiness: "Pedidos QR disponibles" },
  { status: "error", tables: 3, step: "Reintentar consulta: loadTables", readiness: "Pedidos QR disponibles" },
  { step: "Crear primera mesa: createTable", readiness: "Pedidos QR disponibles" },
  { tables: 2, step: "Agregar otra mesa: createTable", readiness: "Pedidos QR disponibles" },
])("$step comes next, and guests' orders are: $readiness", ({ step, readiness, ...situation }) => {
  expect(describe(situation)).toMatchObject({ step, readiness });
});

test("one table is ready, two are", () => {
  expect([1, 2].map((tables) => describe({ tables }).description)).toEqual([
    "1 mesa está lista para operar.",
    "2 mesas están listas para operar.",
  ]);
});
