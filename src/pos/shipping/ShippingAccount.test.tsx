/*
 * Draws ShippingAccount with a real sale store and a made-up shell, then checks when its dialog
 * appears and what it holds. The sale store outlives a redraw, while the shell's data is given
 * anew with each one, which is how a request from the settings reaches the component. The first
 * test follows such requests through time. The second opens the window through the sale's state
 * and varies the rights of the selected profile.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore, type PosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import "./AccountWindows";
import { ShippingAccount } from "./ShippingAccount";

const show = prepareTestPage();

const ana: TeamProfile = { id: "ana", storeId: "store", name: "Ana", role: "master" };

const findDialog = () => document.querySelector('[role="dialog"]');

/**
 * The changes are spread last, so settings given there replace the ones with Ana entirely. The
 * async act lets the lazily loaded window arrive before anything is checked.
 */
const draw = (sale: PosSaleStore, changes: Parameters<typeof createTestShell>[0]) =>
  act(async () =>
    show(
      <PosSaleProvider sale={sale} shell={createTestShell({ settings: { selectedProfile: ana }, ...changes })}>
        <ShippingAccount />
      </PosSaleProvider>,
    ),
  );

test("the store's settings have the account asked for here, once each time", async () => {
  const sale = createPosSaleStore();
  const onEnvios99ConnectOpened = vi.fn();
  const drawFor = (envios99ConnectRequestedAt: number) =>
    draw(sale, { data: { envios99ConnectRequestedAt }, actions: { onEnvios99ConnectOpened } });
  // Zero counts as no request, so the effect returns before it touches the sale or calls the
  // action.
  await drawFor(0);
  expect(findDialog()).toBeNull();
  expect(onEnvios99ConnectOpened).not.toHaveBeenCalled();
  await drawFor(1_000);
  expect(findDialog()).not.toBeNull();
  // Whoever comes back to the sale later isn't asked again.
  expect(onEnvios99ConnectOpened).toHaveBeenCalled();
  insert(find('[autocomplete="current-password"]'), "Secreta-1");
  click(findButton("Mas tarde"));
  // The same number again is no new request, so the window that was put off stays closed.
  await drawFor(1_000);
  expect(findDialog()).toBeNull();
  // A different number opens it once more. The password is still typed in because the windows
  // stayed mounted while they were closed.
  await drawFor(2_000);
  expect(find<HTMLInputElement>('[type="password"]').value).toBe("Secreta-1");
});

test.each<{ who: string; rights: Partial<TeamProfile>; isAsked: boolean }>([
  { who: "an administrator", rights: {}, isAsked: true },
  {
    who: "a cashier who may configure 99Envios",
    rights: { role: "sales", permissions: ["envios99_configure"] },
    isAsked: true,
  },
  { who: "no other cashier", rights: { role: "sales", permissions: ["envios99_quote"] }, isAsked: false },
])("the account's password is asked of $who", async ({ rights, isAsked }) => {
  const sale = createPosSaleStore();
  sale.setState({ shippingAccountWindow: "connect" });
  await draw(sale, { settings: { selectedProfile: { ...ana, ...rights } } });
  expect(document.querySelector('[type="password"]') !== null).toBe(isAsked);
  if (isAsked) return;
  click(findButton("Entendido"));
  expect(findDialog()).toBeNull();
});
