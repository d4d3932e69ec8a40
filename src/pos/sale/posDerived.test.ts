import { expect, test } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { getDisplayLine, getPosService, getSaleCustomer } from "./posDerived";

const waiter: TeamProfile = { id: "p1", storeId: "s1", name: "Ana", role: "seller", permissions: ["orders"] };
const restaurant = {
  restaurantMode: true,
  tableServiceEnabled: true,
  counterServiceEnabled: true,
  sellerMode: false,
  selectedProfile: waiter,
};
const guard = { ...waiter, permissions: [] };

test.each([
  { name: "who may take orders", settings: restaurant, mode: "table", reason: "" },
  { name: "at the counter", settings: restaurant, mode: "counter", reason: "" },
  {
    name: "in a shop",
    settings: { ...restaurant, restaurantMode: false, tableServiceEnabled: false },
    mode: "table",
    reason: "",
  },
  {
    name: "without the permission",
    settings: { ...restaurant, selectedProfile: guard },
    mode: "table",
    reason: "Este perfil no tiene permiso para crear comandas de mesa.",
  },
  {
    name: "where tables aren't served",
    settings: { ...restaurant, tableServiceEnabled: false },
    mode: "table",
    reason: "Servicio a mesa no está configurado para este restaurante.",
  },
  {
    name: "who only waits at tables",
    settings: { ...restaurant, sellerMode: true },
    mode: "counter",
    reason: "Este perfil de mesero debe trabajar mediante Servicio a mesa.",
  },
  {
    name: "where nothing is sold at the counter",
    settings: { ...restaurant, counterServiceEnabled: false },
    mode: "counter",
    reason: "El servicio de mostrador no está configurado para este restaurante.",
  },
] as const)("somebody $name is stopped by: «$reason»", ({ settings, mode, reason }) => {
  expect(getPosService(settings, mode)).toMatchObject({ serviceBlocked: reason !== "", blockedReason: reason });
});

test("a sale without a name is the general customer's, and a name that wasn't chosen is nobody's", () => {
  const general = { id: "c1", name: "General" };
  const nobody = { selectedCustomer: null, customerSearch: " " };
  expect(getSaleCustomer(nobody, [{ id: "c2", name: "Ana" }, general])).toBe(general);
  expect(getSaleCustomer(nobody, [])).toMatchObject({ id: "general", name: "General" });
  expect(getSaleCustomer({ ...nobody, customerSearch: "An" }, [general])).toBeNull();
});

test("a line shows its own price and its product's picture", () => {
  const product = { id: "soap", name: "Jabón", price: 5_000, image: "soap.webp", description: "Azul" };
  const line = { id: "soap", name: "Jabón", price: 3_000, cost: 0, quantity: 1, image: "" };
  expect(getDisplayLine(line, [product])).toMatchObject({ price: 3_000, image: "soap.webp", description: "Azul" });
  expect(getDisplayLine(line, [])).toBe(line);
});
