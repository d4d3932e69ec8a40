import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { buildEnvios99QuoteForm } from "../quotes/quoteForm";
import { ShippingPanel } from "./ShippingPanel";

// No carrier offers pickup at its offices yet, so the test switches it on.
vi.mock("../quotes/officePickup", async (importOriginal) => ({
  ...(await importOriginal<typeof import("../quotes/officePickup")>()),
  isOfficePickupEnabled: true,
  getOfferedDeliveryType: (deliveryType: string) => deliveryType,
}));

const show = prepareTestPage();

test("where carriers confirm offices, the buyer's is chosen among those of the quoted one", async () => {
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("offline")));
  const order = { id: "order-1" };
  const office = { id: "12", carrier: "interrapidisimo", name: "Centro", address: "Calle 5 # 3-2", schedule: "8 a 17" };
  const actions = { onLoadOfficePickupPoints: vi.fn(), onSelectOfficePickup: vi.fn() };
  const open = async (status: string, officePickup?: object) => {
    show(
      <ShippingPanel
        {...{ order, locked: false, result: null, ...actions }}
        onChange={vi.fn()}
        onQuote={vi.fn()}
        onSelectQuote={vi.fn()}
        onSaveQuote={vi.fn()}
        form={{ ...buildEnvios99QuoteForm(order, {}), deliveryType: "office" }}
        quoteSnapshot={{ quoteId: "1", officePickup }}
        officePickupState={{ status, offices: status === "no_offices" ? [] : [office] }}
      />,
    );
    await act(async () => {});
  };
  await open("no_offices");
  expect(document.body.textContent).toContain("No hay oficinas habilitadas para reclamar en esta ciudad.");
  click(findButton("Consultar oficinas habilitadas"));
  expect(actions.onLoadOfficePickupPoints).toHaveBeenCalledOnce();

  await open("ready");
  click(findButton("CentroCalle 5 # 3-28 a 17"));
  expect(actions.onSelectOfficePickup).toHaveBeenCalledWith(office);
  await open("selected", { officeId: "12", name: "Centro" });
  expect(findButton("CentroCalle 5 # 3-28 a 17").getAttribute("aria-pressed")).toBe("true");
  await open("loading");
  expect(findButton("Consultar oficinas habilitadas").disabled).toBe(true);
});
