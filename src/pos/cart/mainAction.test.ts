/*
 * Checks the text of the large button for cashiers, sellers and restaurants. In all these cases
 * the button can be pressed, so the reason for a block stays empty.
 */
import { expect, test } from "vitest";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { createTestShell } from "../testing/posShell";
import { getMainAction } from "./mainAction";

// The two sellers show the order of the checks: handing the cart to the cashier comes before both
// approval and credit, so neither changes their label.
test.each<{
  who: string;
  settings?: Partial<PosSettings>;
  sale?: Partial<PosSaleState>;
  needsApproval?: boolean;
  label: string;
}>([
  { who: "A cashier", label: "Procesar" },
  { who: "A cashier who gives too much", needsApproval: true, label: "Solicitar autorización" },
  { who: "A cashier who lends", sale: { paymentMethod: "Fiado" }, label: "Crear Fiado" },
  { who: "A seller who gives too much", settings: { sellerMode: true }, needsApproval: true, label: "Enviar a Caja" },
  {
    who: "A seller whose customer pays later",
    settings: { sellerMode: true },
    sale: { paymentMethod: "Fiado" },
    label: "Enviar a Caja",
  },
  { who: "A restaurant's cashier", settings: { restaurantMode: true }, label: "Registrar cobro" },
])("$who reads $label", ({ settings, sale, needsApproval = false, label }) => {
  // A case can override the counter as its service mode, since its own sale fields are spread
  // last.
  const state = createPosSaleStore({ serviceMode: "counter", ...sale }).getState();
  expect(getMainAction(state, createTestShell({ settings }).settings, needsApproval)).toEqual({ label, missing: "" });
});
