import { act } from "react";
import { expect, test, vi } from "vitest";

vi.stubEnv("VITE_LOCAL_BACKEND_URL", "http://127.0.0.1:1");
const { createTestShell } = await import("../../pos/testing/posShell");
const { click, find, findButton, insert, prepareTestPage } = await import("../../ui/controls/testing/testPage");
const { default: CashOnDeliveryEditDialog } = await import("./CashOnDeliveryEditDialog");

const show = prepareTestPage();

const soap = { id: "soap", productId: "soap", name: "Jabón", price: 10_000, quantity: 2 };
const cheese = {
  id: "cheese",
  productId: "cheese",
  name: "Queso",
  price: 14_000,
  quantity: 1,
  weightPricingEnabled: true,
  weightQuantity: 0.5,
  weightPricingUnit: "kg",
};

const readTotals = () =>
  find("[data-quorvi-modal-body]")
    .textContent?.match(/Subtotal.*$/)?.[0]
    .replace(/\s/g, "");

function findField(name: string): HTMLInputElement {
  const label = [...document.querySelectorAll("label")].find(({ textContent }) => textContent === name);
  return label?.control as HTMLInputElement;
}

test("units are counted, a weighing stays as it was, and a campaign's discount follows until one is typed", async () => {
  const onClose = vi.fn();
  const showNotification = vi.fn();
  const shell = createTestShell({ settings: { isOnline: false }, actions: { showNotification } });
  const entry = {
    ...({ id: "o1", sourceType: "order", status: "pending_delivery", paymentMethod: "Contra entrega" } as const),
    items: [soap, cheese],
    subtotal: 34_000,
    discountAmount: 3_400,
    discountPercent: 17,
    promotionCampaign: { id: "mothers-day" },
  };
  show(<CashOnDeliveryEditDialog entry={entry} shell={shell} onClose={onClose} />);
  expect(document.querySelectorAll("[aria-label^='Agregar una unidad']")).toHaveLength(1);
  expect(readTotals()).toMatch(/Descuento-\$3\.400.*Total\$30\.600/);
  click(findButton("Agregar una unidad de Jabón"));
  expect(readTotals()).toMatch(/Subtotal\$44\.000Descuento-\$4\.400.*Total\$39\.600/);
  const discount = findField("Descuento %");
  expect(discount.value).toBe("10");
  discount.select();
  insert(discount, "5");
  expect(readTotals()).toMatch(/Descuento-\$2\.200/);
  await act(async () => findButton("Guardar pedido").click());
  expect(showNotification).toHaveBeenCalledWith(expect.stringMatching(/requiere conexion/), "error");
  expect(onClose).not.toHaveBeenCalled();
});
