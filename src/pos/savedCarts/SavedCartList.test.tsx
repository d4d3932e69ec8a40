/*
 * Checks which text a dialog of saved carts shows while its list is empty. Each test renders the
 * real dialogs around a sale store and reads the text from the page.
 */
import { act } from "react";
import { expect, test } from "vitest";
import { find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { useListEntries } from "../layout/useListEntries";
import { SaleDialogs } from "../SaleDialogs";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";

const show = prepareTestPage();

// The last case is offline too, but once the cloud has been read, the network no longer matters
// for the text.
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

/**
 * useListEntries is a hook and needs a component within the provider. Its buttons share the store
 * with the dialogs beside them.
 */
function ListButtons() {
  return useListEntries().entries.map(({ label, open }) => (
    <button key={label} type="button" title={label} onClick={open}>
      {label}
    </button>
  ));
}

test("whoever looks again later is told to ask for what others have sent since", () => {
  const sale = createPosSaleStore({ hasReadCloudCarts: true });
  show(
    <PosSaleProvider sale={sale} shell={createTestShell({})}>
      <ListButtons />
      <SaleDialogs />
    </PosSaleProvider>,
  );
  act(() => find("[title='Pedidos por asesor']").click());
  // The store started with the cloud already read, so this text appears only if opening the list
  // resets hasReadCloudCarts.
  expect(find("[role=dialog]").textContent).toContain("Toca «Actualizar» para ver los nuevos.");
});
