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

test.each([
  { catalogOrders: [], lists: "Transacciones de hoy, 0" },
  { catalogOrders: [{ id: "o1" }], lists: "Transacciones de hoy, Pedidos por catálogo y formulario, 1" },
])("a store without an inventory finds what buyers have sent: $lists", ({ catalogOrders, lists }) => {
  const selectedProfile = { id: "p1", name: "Ana", role: "master", isOwner: true } as unknown as TeamProfile;
  const shell = createTestShell({ settings: { inventoryEnabled: false, selectedProfile }, data: { catalogOrders } });
  show(
    <PosSaleProvider sale={createPosSaleStore()} shell={shell}>
      <Lists />
    </PosSaleProvider>,
  );
  expect(document.body.textContent).toBe(lists);
});
