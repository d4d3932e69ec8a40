import { beforeEach, expect, test } from "vitest";
import { continueShippingInfo, openPortal, openShippingInfo } from "./shippingViews";
import { openTestDesk } from "./testing/shippingDesk";

beforeEach(() => localStorage.clear());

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
