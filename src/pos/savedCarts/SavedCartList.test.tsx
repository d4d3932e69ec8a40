import { expect, test } from "vitest";
import { find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { SaleDialogs } from "../SaleDialogs";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";

const show = prepareTestPage();

test.each([
  { isOnline: true, hasReadCloudCarts: false, text: "Toca «Actualizar» para ver los nuevos." },
  { isOnline: false, hasReadCloudCarts: false, text: "Sin internet solo ves los de este equipo." },
  { isOnline: false, hasReadCloudCarts: true, text: "No hay pedidos guardados." },
])("an empty list says '$text'", ({ isOnline, hasReadCloudCarts, text }) => {
  const sale = createPosSaleStore({ dialog: "saved-carts", hasReadCloudCarts });
  show(
    <PosSaleProvider sale={sale} shell={createTestShell({ settings: { isOnline } })}>
      <SaleDialogs />
    </PosSaleProvider>,
  );
  expect(find("[role=dialog]").textContent).toContain(text);
});
