import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import type { OrderCardsState } from "../screen/OrderCards";
import { OrderDetailView } from "./OrderDetailView";

const show = prepareTestPage();

test("whoever brings a gift reads where it goes, and not where its buyer lives", () => {
  const page = { permissions: {}, actions: {}, showNotification: vi.fn(), findProduct: vi.fn() };
  const cards = { page, openMenuKey: "", openMenu: { running: {} } } as unknown as OrderCardsState;
  const gift = {
    id: "o1",
    sourceType: "order" as const,
    status: "pending_shipping",
    customerSnapshot: { name: "Natalia", address: "Calle 45" },
    formAnswers: [{ id: "a1", label: "Dirección de entrega", value: "Calle 127" }],
    shipping: { enabled: true, amount: 8_000 },
  };
  show(<OrderDetailView order={gift} rows={[]} hasAllSales cards={cards} />);
  expect(document.body.textContent).toContain("Dirección: Calle 127");
  expect(document.body.textContent).not.toContain("Calle 45");
});
