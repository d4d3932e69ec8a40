import { expect, test, vi } from "vitest";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { ShippingAccount } from "./ShippingAccount";

const show = prepareTestPage();

test("the store's settings have the account asked for here, once each time", () => {
  const sale = createPosSaleStore();
  const onEnvios99ConnectOpened = vi.fn();
  const drawFor = (envios99ConnectRequestedAt: number) => {
    const shell = createTestShell({ data: { envios99ConnectRequestedAt }, actions: { onEnvios99ConnectOpened } });
    show(
      <PosSaleProvider sale={sale} shell={shell}>
        <ShippingAccount />
      </PosSaleProvider>,
    );
    return document.querySelector('[role="dialog"]') !== null;
  };
  expect(drawFor(0)).toBe(false);
  expect(onEnvios99ConnectOpened).not.toHaveBeenCalled();
  expect(drawFor(1_000)).toBe(true);
  // Whoever comes back to the sale later isn't asked again.
  expect(onEnvios99ConnectOpened).toHaveBeenCalled();
  click(findButton("Mas tarde"));
  expect(drawFor(1_000)).toBe(false);
  expect(drawFor(2_000)).toBe(true);
});
