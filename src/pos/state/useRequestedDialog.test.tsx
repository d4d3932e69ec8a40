/*
 * Asks for the closing of the cash turn through the shell's data, with and without a network, and
 * checks which dialog the sale opens and what the person is told.
 */
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { createTestShell } from "../testing/posShell";
import { PosSaleProvider } from "./PosSaleProvider";
import { useRequestedDialog } from "./useRequestedDialog";

// Vitest moves this above the imports, so modules that load the backend's sign-in get an empty
// object instead.
vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));

const show = prepareTestPage();

function Till() {
  useRequestedDialog();
  return null;
}

test.each([
  { isOnline: true, dialog: "close-turn", notice: undefined },
  { isOnline: false, dialog: null, notice: "No se puede cerrar caja sin conexión" },
])(
  "whom a restaurant's board leads to the till counts nothing in vain; with a network: $isOnline",
  ({ isOnline, dialog, notice }) => {
    const notices: string[] = [];
    const sale = createPosSaleStore();
    const shell = createTestShell({
      data: { requestedDialog: "close-turn" },
      settings: { isOnline },
      actions: { showNotification: (text) => notices.push(text) },
    });
    show(
      <PosSaleProvider sale={sale} shell={shell}>
        <Till />
      </PosSaleProvider>,
    );
    expect(sale.getState().dialog).toBe(dialog);
    // Without any notice the last one is undefined, which is what the case with a network expects.
    expect(notices.at(-1)).toBe(notice);
  },
);
