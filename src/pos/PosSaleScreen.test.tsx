import { useEffect } from "react";
import { expect, test, vi } from "vitest";
import type { TeamProfile } from "../core/rules/profiles";
import { prepareTestPage } from "../ui/controls/testing/testPage";
import type { ReceiptJob } from "./sale/posSaleState";
import type { PosData, PosSettings } from "./sale/posShell";
import { createTestShell } from "./testing/posShell";

// The test page's browser knows no widths.
window.matchMedia = () => Object.assign(new EventTarget(), { matches: false }) as MediaQueryList;
vi.mock("../core/backend/backendAuth", () => ({ backendAuth: {} }));
const { PosSaleScreen } = await import("./PosSaleScreen");
const { useKeptSale } = await import("./state/useKeptSale");

const show = prepareTestPage();
const luis: TeamProfile = { id: "luis", name: "Luis", role: "sales", storeId: "store", permissions: ["orders"] };
const openTurn = { id: "t", storeId: "store", profileId: "luis", status: "open", baseAmount: 50_000 };
const tables = { restaurantMode: true, tableServiceEnabled: true, counterServiceEnabled: false };

test.each<{ who: string; settings?: Partial<PosSettings>; data?: Partial<PosData>; sees: string; not?: string }>([
  { who: "nobody", settings: { selectedProfile: null }, sees: "Selecciona un perfil para abrir la caja." },
  { who: "a cashier without a turn", sees: "Apertura de caja", not: "Carrito vacío" },
  {
    who: "one who has left home without a network",
    settings: { isOnline: false },
    sees: "Ábrela antes de salir o con datos móviles; después puedes vender sin internet.",
    not: "Ingresa la base",
  },
  {
    who: "one whose turns aren't read yet",
    data: { areShiftsKnown: false },
    sees: "Cargando caja...",
    not: "Apertura",
  },
  {
    who: "a cashier with a turn",
    data: { shifts: [openTurn] },
    sees: "Saldo actual:$\u00a050.000",
    not: "Venta General",
  },
  {
    who: "a cashier whose turn is in another store, or another's",
    data: {
      shifts: [
        { ...openTurn, storeId: "other" },
        { ...openTurn, profileId: "rosa" },
      ],
    },
    sees: "Apertura de caja",
  },
  { who: "a seller", settings: { sellerMode: true }, sees: "Vendedor", not: "Cerrar Caja" },
  {
    who: "a seller without products, who has no lists",
    settings: { sellerMode: true, inventoryEnabled: false },
    sees: "Vendedor",
    not: "Listas",
  },
  {
    who: "a store without an inventory that follows the notice of a buyer's order",
    settings: { cashierMode: false, inventoryEnabled: false },
    data: { catalogOrders: [{ id: "o1" }], catalogInboxOpenRequest: { nonce: 1, orderId: "o1" } },
    sees: "Activa Inventario para cobrar este pedido.",
  },
  { who: "a store without turns", settings: { cashierMode: false }, sees: "Venta General", not: "Cerrar Caja" },
  { who: "a waiter at the tables", settings: tables, sees: "Servicio a mesa", not: "Cerrar Caja" },
  {
    who: "a restaurant without a menu, which charges without an order,",
    settings: { ...tables, inventoryEnabled: false },
    sees: "Apertura de caja",
    not: "Cobro rápido",
  },
  {
    who: "a restaurant's cashier",
    settings: { restaurantMode: true },
    data: { shifts: [openTurn] },
    sees: "Efectivo esperado:$\u00a050.000Caja · Cobro directo",
  },
])("$who sees $sees", ({ settings, data, sees, not = "nothing of it" }) => {
  const shell = createTestShell({ data, settings: { cashierMode: true, selectedProfile: luis, ...settings } });
  show(<PosSaleScreen shell={shell} draftScope="test" />);
  expect(document.body.textContent).toContain(sees);
  expect(document.body.textContent).not.toContain(not);
});

test("what was counted last is filled in as the base, unless money was taken home or brought since", () => {
  const counted = { ...openTurn, status: "closed", endTime: "2026-01-10T20:00:00.000Z", actualCash: 90_000 };
  const home = { id: "f", type: "profit", walletId: "cash", amount: 40_000, createdAt: "2026-01-10T21:00:00.000Z" };
  const bases = [[], [home]].map((storeFinances) => {
    const settings = { cashierMode: true, selectedProfile: luis };
    const shell = createTestShell({ data: { shifts: [counted], storeFinances }, settings });
    show(<PosSaleScreen shell={shell} draftScope="test" />);
    return document.querySelector("input")?.value;
  });
  expect(bases).toEqual(["90.000", ""]);
  expect(document.body.textContent).toContain("Después salieron $\u00a040.000. Cuenta lo que hay.");
});

/** Leaves the question that follows a settled account to the sale. */
function SettledAccount({ draftScope }: { draftScope: string }) {
  const sale = useKeptSale(draftScope);
  useEffect(() => sale.setState({ pendingReceipt: { orderNumber: "R-1" } as ReceiptJob }), [sale]);
  return null;
}

test("a restaurant without a menu is asked for the receipt of a settled account, too", () => {
  const shell = createTestShell({ settings: { restaurantMode: true, inventoryEnabled: false, selectedProfile: luis } });
  show(<SettledAccount draftScope="settled" />);
  show(<PosSaleScreen shell={shell} draftScope="settled" />);
  expect(document.body.textContent).toContain("¿Deseas imprimir el recibo de este pedido?");
});

test("the Enter that follows a PIN doesn't open the drawer with a base that nobody has read", () => {
  const now = vi.spyOn(performance, "now").mockReturnValue(5_000);
  const shell = createTestShell({ settings: { cashierMode: true, selectedProfile: luis } });
  show(<PosSaleScreen shell={shell} draftScope="test" />);
  const press = () =>
    document.activeElement?.dispatchEvent(
      new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true }),
    );
  now.mockReturnValue(5_700);
  expect(press()).toBe(false);
  now.mockReturnValue(6_100);
  expect(press()).toBe(true);
  now.mockRestore();
});
