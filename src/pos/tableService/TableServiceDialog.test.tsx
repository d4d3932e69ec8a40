import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import TableServiceDialog from "./TableServiceDialog";
import type { StaffTable, TableList } from "./tableService";

const show = prepareTestPage();

const beer = { id: "beer", name: "Cerveza", price: 9_000, cost: 0, quantity: 1 };

const soup = { lineId: "line-1", productName: "Sopa", quantity: 2, note: "Sin sal", seatLabel: "2" };
const describeTable = (code: string, openOrders: StaffTable["openOrders"] = []): StaffTable => ({
  id: `t${code}`,
  name: `Mesa ${code}`,
  operationalStatus: openOrders.length > 0 ? "occupied" : "free",
  accountId: "",
  assignedProfileId: "",
  assignedProfileName: "",
  ownTable: false,
  declaredGuestCount: 0,
  allergyWarning: "",
  awaitsFirstOrder: false,
  openOrders,
  dishProgress: "",
  calls: [],
});
const received = { id: "o1", orderNumber: "R-1", restaurantStatus: "received", statusLabel: "Recibido", items: [soup] };
const list: TableList = {
  tables: [describeTable("1", [received]), describeTable("2"), describeTable("3", [{ ...received, id: "o3" }])],
  transferTargets: [{ id: "ivan", name: "Iván" }],
  canTransfer: true,
  canCorrect: true,
  canServe: true,
  copy: "",
};

async function openTables(listTables: () => Promise<TableList>, known: Partial<PosSaleState> = {}) {
  const notices: string[] = [];
  const { tableService } = createTestShell().actions;
  const service = {
    ...tableService,
    listTables,
    correctOrder: vi.fn(async () => {}),
    settleCall: vi.fn(async (_id: string) => {}),
    relocateTable: vi.fn(async () => {}),
  };
  const showNotification = (text: string) => notices.push(text);
  const shell = createTestShell({ actions: { tableService: service, showNotification } });
  const sale = createPosSaleStore({ dialog: "table-service", ...known });
  const onClose = vi.fn();
  const press = (name: string) => act(async () => findButton(name).click());
  await act(async () =>
    show(
      <PosSaleProvider sale={sale} shell={shell}>
        <TableServiceDialog onClose={onClose} />
      </PosSaleProvider>,
    ),
  );
  return { notices, service, sale, onClose, press };
}

test("a dish is corrected with a reason, and guests move to a free table only", async () => {
  const { notices, service, sale, press } = await openTables(async () => list);
  await press("Quitar una unidad de Sopa");
  expect(notices).toEqual(["Escribe el motivo de la corrección."]);
  insert(find<HTMLInputElement>('[placeholder="Motivo obligatorio"]'), " Llegó frío ");
  await press("Quitar una unidad de Sopa");
  expect(service.correctOrder).toHaveBeenCalledExactlyOnceWith({
    orderId: "o1",
    lineId: "line-1",
    quantity: 1,
    reason: "Llegó frío",
  });

  click(findButton("Mesa libre"));
  expect(() => findButton("Mesa 3")).toThrow();
  click(findButton("Mesa 2"));
  await press("Mover cuenta");
  expect(service.relocateTable).toHaveBeenCalledExactlyOnceWith("t1", "t2", "move");
  expect(sale.getState().serviceTableId).toBe("t2");
});

test("a ticket goes to no table that nobody has chosen, and who may only serve reads what the guests wait for", async () => {
  const { sale, press } = await openTables(async () => ({ ...list, canTransfer: false, canCorrect: false }));
  expect(document.body.textContent).toContain("R-1 · Recibido2 × Sopa");
  expect(document.body.textContent).toContain("Para corregir un pedido, avísale a un administrador");

  await act(async () => sale.setState({ dialog: "table-order", cart: [beer] }));
  expect(findButton("Enviar comanda").disabled).toBe(true);
  await press("Mesa 2Libre");
  expect(findButton("Enviar comanda").disabled).toBe(false);
});

test("a table that was joined by mistake is free again once its guests are back at their own", async () => {
  const own = { ...describeTable("1", [received]), accountId: "a1" };
  const joined = { ...describeTable("2"), accountId: "a1", operationalStatus: "occupied" };
  const { notices, service, press } = await openTables(async () => ({ ...list, tables: [own, joined] }));
  await press("Mesa 2Ocupada");
  click(findButton("Mesa libre"));
  click(findButton("Mesa 1 · misma cuenta"));
  expect(findButton("Unir mesa").disabled).toBe(true);
  await press("Mover cuenta");
  expect(service.relocateTable).toHaveBeenCalledExactlyOnceWith("t2", "t1", "move");
  expect(notices).toEqual(["Mesa 2 quedó libre."]);
});

test("a table without orders is free, or joined to another", async () => {
  const joined = { ...describeTable("3"), accountId: "", operationalStatus: "occupied" };
  const { press } = await openTables(async () => ({ ...list, tables: [describeTable("2"), joined] }));
  await press("Mesa 2Libre");
  expect(document.body.textContent).toContain("No tiene pedidos abiertos.");
  await press("Mesa 3Ocupada");
  expect(document.body.textContent).toContain("Está unida a otra mesa y comparte su cuenta.");
});

test("a waiter reads of each dish whether it can be fetched, and of each table how many can", async () => {
  const ready = { ...soup, state: { label: "Lista", tone: "success", missingReason: "" } } as const;
  const gone = { lineId: "line-2", productName: "Trucha", quantity: 1, note: "", seatLabel: "" };
  const missing = { ...gone, state: { label: "Faltante", tone: "warning", missingReason: "No llegó" } } as const;
  const order = { ...received, restaurantStatus: "preparing", statusLabel: "En preparación", items: [ready, missing] };
  const table = { ...describeTable("1", [order]), dishProgress: "Listos 2/3 · Faltan 1" };
  await openTables(async () => ({ ...list, tables: [table] }));
  findButton("Mesa 1Listos 2/3 · Faltan 1");
  expect(document.body.textContent).toContain("2 × SopaLista1 × TruchaFaltanteNo llegó");
});

test("whoever has been at a table that called says so, and the tile calls no more", async () => {
  const call = { id: "r1", need: "Mesero", text: "Llamó a un mesero" };
  let calls = [call];
  const table = describeTable("1", [{ ...received, restaurantStatus: "ready" }]);
  const { service, press } = await openTables(async () => ({ ...list, tables: [{ ...table, calls }] }));
  service.settleCall.mockImplementation(async () => {
    calls = [];
  });
  findButton("Mesa 1Mesero");
  await press("Atendida: Llamó a un mesero");
  expect(service.settleCall).toHaveBeenCalledExactlyOnceWith("r1");
  findButton("Mesa 1Servir");
});

test("without a network the tables that the device knows can be looked at, and nothing else", async () => {
  const copy = { ...list, transferTargets: [], canTransfer: false, canCorrect: false, canServe: false };
  const { notices } = await openTables(async () => ({ ...copy, copy: "fresh" }));
  expect(notices.at(-1)).toBe("Consulta local: conecta el dispositivo para ejecutar acciones sobre la mesa.");
  expect(() => findButton("Transferir")).toThrow();
  // The copy knows nothing of their orders.
  expect(document.body.textContent).not.toContain("No tiene pedidos abiertos.");
});

test("whoever opens a table again reads how many sit there by now, and not about payments where nobody answers", async () => {
  const taken = { ...describeTable("1", [received]), declaredGuestCount: 4 };
  const { notices, service, sale, press } = await openTables(async () => ({ ...list, tables: [taken] }), {
    staffTables: list,
    serviceTableId: "t1",
  });
  await act(async () => sale.setState({ dialog: "table-order" }));
  expect(find<HTMLInputElement>('[aria-label="Comensales en la mesa"]').value).toBe("4");
  await act(async () => sale.setState({ dialog: "table-service" }));
  const lost = Object.assign(new Error("No fue posible completar la operacion de pagos."), {
    code: "functions/unavailable",
  });
  service.correctOrder.mockRejectedValueOnce(lost);
  insert(find<HTMLInputElement>('[placeholder="Motivo obligatorio"]'), "Frío");
  await press("Retirar Sopa");
  expect(notices).toEqual(["No fue posible corregir el producto."]);
});

test("where the tables can't be read the window closes, and says why", async () => {
  const { notices, onClose } = await openTables(() => Promise.reject(new Error("No tienes permiso.")));
  expect(notices).toContain("No tienes permiso.");
  expect(onClose).toHaveBeenCalled();
});
