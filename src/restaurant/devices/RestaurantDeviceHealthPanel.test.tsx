/*
 * Draws the panel against the test page's own storage and a stubbed print function, then reads the
 * list as rows of badge, label and detail. It covers a device without a history, and one whose
 * failed print was recorded after the first drawing.
 */
import { expect, test, vi } from "vitest";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { normalizeDeviceAdapters } from "./deviceAdapters";
import { recordDeviceHealthEvent } from "./deviceHealth";
import { RestaurantDeviceHealthPanel } from "./RestaurantDeviceHealthPanel";

const show = prepareTestPage();
const listChecks = () =>
  [...document.querySelectorAll("li")].map((check) => [...check.children].map(({ textContent }) => textContent));

test("staff read what this device can do, and look again after a print", () => {
  localStorage.clear();
  // Printing counts as available as soon as the global print is a function, so an empty one will
  // do.
  vi.stubGlobal("print", () => {});
  const adapters = normalizeDeviceAdapters({ readyNotifier: { mode: "local_bridge", bridgeLabel: "Timbres" } });
  show(<RestaurantDeviceHealthPanel adapters={adapters} online={false} />);
  expect(listChecks()).toEqual([
    ["Revisar", "Conexión operativa", "Sin conexión"],
    ["Disponible", "Impresión del dispositivo", "Sin prueba registrada"],
    ["Revisar", "Timbres", "El puente local debe certificarse en el dispositivo"],
  ]);
  recordDeviceHealthEvent("print", "failed");
  // Recording writes to storage only; the press draws the panel again and so reads it.
  click(findButton("Revisar ahora"));
  expect(listChecks()[1]?.join()).toMatch(/^Revisar,Impresión del dispositivo,Último intento fallido · \d/);
});
