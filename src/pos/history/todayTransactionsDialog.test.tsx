import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { SaleDialogs } from "../SaleDialogs";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";

const show = prepareTestPage();

test("what somebody writes to an administrator is still there after the list was closed by mistake", () => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  const anHourAgo = new Date(Date.now() - 3_600_000).toISOString();
  const sold = { id: "v1", storeId: "store", sellerId: "luis", date: anHourAgo, total: 5_000, items: [] };
  const sale = createPosSaleStore({ dialog: "today-transactions" });
  const shell = createTestShell({
    data: { allSales: [sold] },
    settings: { selectedProfile: { id: "luis", storeId: "store", name: "Luis", role: "sales" } },
  });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <SaleDialogs />
    </PosSaleProvider>,
  );
  const observation = () => find<HTMLTextAreaElement>('[aria-label="Observación para el administrador"]');
  insert(observation(), "Cobré dos veces");
  click(findButton("Cerrar"));
  act(() => sale.setState({ dialog: "today-transactions" }));
  expect(observation().value).toBe("Cobré dos veces");
});
