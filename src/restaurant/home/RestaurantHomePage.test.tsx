/*
 * Renders the home page as a waiter sees it and checks the texts on it: service modes, open and
 * closed tasks, and figures. Both tests start from the same props and override what they are
 * about.
 */
import { expect, test, vi } from "vitest";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { RestaurantTable } from "../operations/operationsState";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import { normalizeRestaurantSettings } from "../settings/restaurantSettings";
import RestaurantHomePage, { type RestaurantHomePageProps } from "./RestaurantHomePage";

const show = prepareTestPage();

/**
 * Shared by both tests. The first expects exactly one call, so another click on an open tile
 * before that check would break it.
 */
const onNavigate = vi.fn();

/**
 * Delivery is the one capability named here. The others come from normalizeRestaurantSettings, and
 * the first test expects counter and QR orders, but no table service.
 */
const restaurant = {
  businessType: "restaurant",
  restaurant: { enabled: true, operatingModel: "quick_service", capabilities: { delivery: false } },
};

const waiter: RestaurantHomePageProps = {
  storeName: "El Fogón",
  restaurant: normalizeRestaurantSettings(restaurant),
  orders: [],
  tables: [],
  isOnline: true,
  refreshing: false,
  lastUpdatedAt: "",
  canCreateOrders: true,
  canUseOperations: false,
  canManageMenu: false,
  canViewResults: false,
  canManageRestaurant: false,
  onNavigate,
};

/**
 * Label and value are joined without a space, as in "Recibidos2". The label comes first in the
 * markup, although the styles put the number above it.
 */
const readFigures = () => [...document.querySelectorAll("dl > div")].map(({ textContent }) => textContent);

test("a waiter takes orders from here, and reads why the other pages are closed", () => {
  show(<RestaurantHomePage {...waiter} />);
  expect(find("header").textContent).toContain("El FogónServicio rápido · pedidos");
  expect([...document.querySelectorAll("li")].map(({ textContent }) => textContent)).toEqual([
    "Mostrador",
    "Pedido QR",
  ]);

  click(findButton("Tomar pedido"));
  expect(onNavigate).toHaveBeenCalledExactlyOnceWith("pos");
  const closed = [...document.querySelectorAll("button:disabled")].map((button) => button.getAttribute("aria-label"));
  expect(closed).toEqual([
    "Abrir operación. Tu perfil no tiene acceso a las colas operativas.",
    "Editar menú. Tu perfil puede consultar pedidos, pero no editar el menú.",
    "Caja y resultados. Los resultados están reservados para perfiles autorizados.",
  ]);
  expect(document.body.textContent).not.toContain("Configurar restaurante");
});

test("orders and tables are counted once this device knows some, also from an earlier copy", () => {
  // Received occurs twice, preparing and ready once; the other four statuses enter no figure. Of
  // the three tables, the free one isn't counted, which leaves 2.
  const statuses = ["received", "received", "preparing", "ready", "served", "delivered", "awaiting_payment", "closed"];
  const orders = statuses.map((status) => readRestaurantOrder({ restaurantStatus: status }));
  const tables = (["free", "occupied", "requesting_check"] as const).map(
    (operationalStatus) => ({ operationalStatus }) as RestaurantTable,
  );
  // Empty lists and no time mean that nothing is known, hence dashes. The hint to refresh also
  // needs onRefresh.
  show(<RestaurantHomePage {...waiter} onRefresh={() => {}} />);
  expect(readFigures()).toEqual(["Recibidos–", "En preparación–", "Listos–", "Mesas activas–"]);
  expect(document.body.textContent).toContain("Pulsa Actualizar para ver");

  show(<RestaurantHomePage {...waiter} orders={orders} tables={tables} />);
  expect(readFigures()).toEqual(["Recibidos2", "En preparación1", "Listos1", "Mesas activas2"]);
  // With a time, the same empty lists are a real zero. A null shift gets its badge, while a
  // missing one would get none.
  show(<RestaurantHomePage {...waiter} lastUpdatedAt="12:30 p. m." shift={null} />);
  expect(readFigures()).toEqual(["Recibidos0", "En preparación0", "Listos0", "Mesas activas0"]);
  expect(document.body.textContent).toContain("Operación actualizada a las 12:30 p. m.");
  expect(document.body.textContent).toContain("Sin jornada abierta");
  // The explicit undefined replaces the waiter's empty list, so the tables are unknown although
  // the time is there.
  show(<RestaurantHomePage {...waiter} lastUpdatedAt="12:30 p. m." tables={undefined} />);
  expect(readFigures().at(-1)).toBe("Mesas activas–");
});
