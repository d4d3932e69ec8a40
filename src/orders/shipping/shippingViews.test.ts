import { beforeEach, expect, test } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { continueShippingInfo, openEnvios99Wallet, openPortal, openShippingInfo } from "./shippingViews";
import { openTestDesk } from "./testing/shippingDesk";

beforeEach(() => localStorage.clear());

const eva: TeamProfile = { id: "eva", storeId: "store", name: "Eva", role: "seller" };
const SHIPMENTS = "/dashboard99/envios-completos";

test("what a manifest is, people read once; what a pickup takes, each time", () => {
  const { desk } = openTestDesk();
  const ask = (kind: "pickup" | "manifest") => {
    desk.state.setState({ view: "", information: "" });
    openShippingInfo(desk, kind);
    const { information, view } = desk.state.getState();
    if (information) continueShippingInfo(desk);
    return [information || view, desk.state.getState().portal.address];
  };
  expect(["manifest", "manifest", "pickup", "pickup"].map((kind) => ask(kind as "pickup" | "manifest"))).toEqual([
    ["manifest", SHIPMENTS],
    ["portal", SHIPMENTS],
    ["pickup", "/dashboard99/recoleccion"],
    ["pickup", "/dashboard99/recoleccion"],
  ]);
});

test("without a network the person is told, and nothing opens", () => {
  const { desk } = openTestDesk({ settings: { isOnline: false } });
  openPortal(desk, SHIPMENTS);
  openShippingInfo(desk, "pickup");
  expect(desk.state.getState()).toMatchObject({ view: "", information: "", isOfflineNoticeOpen: true });
});

const people: { who: string; rights: Partial<TeamProfile>; view: string }[] = [
  { who: "an administrator", rights: { role: "master" }, view: "portal" },
  {
    who: "a cashier with the right to it",
    rights: { role: "sales", permissions: ["envios99_wallet"] },
    view: "portal",
  },
  { who: "no other cashier", rights: { role: "sales", permissions: ["orders"] }, view: "" },
];
test.each(people)("the store's money at 99Envios is for $who", ({ rights, view }) => {
  const { desk, notices } = openTestDesk({ settings: { selectedProfile: { ...eva, ...rights } } });
  openEnvios99Wallet(desk);
  expect(desk.state.getState().view).toBe(view);
  expect(notices).toEqual(
    view ? [] : ["Solo un administrador o un perfil autorizado puede abrir la cartera de 99Envios."],
  );
});
