import { expect, test } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { useListEntries } from "./useListEntries";

const show = prepareTestPage();

function Lists() {
  const { entries, pendingCount } = useListEntries();
  return <p>{[...entries.map(({ label }) => label), pendingCount].join(", ")}</p>;
}

const ana = { id: "p1", name: "Ana", role: "master", isOwner: true } as unknown as TeamProfile;

function readLists(...[shell]: Parameters<typeof createTestShell>) {
  show(
    <PosSaleProvider sale={createPosSaleStore()} shell={createTestShell(shell)}>
      <Lists />
    </PosSaleProvider>,
  );
  return document.body.textContent;
}

test.each([
  {
    inventoryEnabled: true,
    sellerMode: false,
    lists: "Abrir operación, Cobros directos de hoy y ayer, Borradores del pedido, 0",
  },
  { inventoryEnabled: false, sellerMode: false, lists: "Abrir operación, Cobros directos de hoy y ayer, 0" },
  { inventoryEnabled: false, sellerMode: true, lists: "0" },
])("a restaurant has drafts only where it has a menu: $lists", ({ lists, ...settings }) => {
  expect(readLists({ settings: { ...settings, restaurantMode: true, selectedProfile: ana } })).toBe(lists);
});

test.each([
  { catalogOrders: [], lists: "Transacciones de hoy, 0" },
  { catalogOrders: [{ id: "o1" }], lists: "Transacciones de hoy, Pedidos por catálogo y formulario, 1" },
])("a store without an inventory finds what buyers have sent: $lists", ({ catalogOrders, lists }) => {
  expect(readLists({ settings: { inventoryEnabled: false, selectedProfile: ana }, data: { catalogOrders } })).toBe(
    lists,
  );
});
