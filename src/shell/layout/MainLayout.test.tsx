import { act, Profiler } from "react";
import { expect, test, vi } from "vitest";
import { QuorviLanguageProvider } from "../../core/preferences/QuorviLanguageProvider";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { mergeRowsIntoState } from "../state/collections";
import { useSession } from "../state/session";

// The test page's browser knows no widths.
vi.stubGlobal("matchMedia", () => Object.assign(new EventTarget(), { matches: true }));
vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("../services/useLiveStore", () => ({ useLiveStore: () => {} }));
const { default: MainLayout } = await import("./MainLayout");

const show = prepareTestPage();

const OWNER = { id: "ana", name: "Ana", role: "master", storeId: "shop", isOwner: true } as const;

test("a record draws nothing again that doesn't show it", () => {
  mergeRowsIntoState("stores", [{ id: "shop", name: "La Esquina" }]);
  mergeRowsIntoState("profiles", [OWNER]);
  useSession.setState({ activeStoreId: "shop", selectedProfile: OWNER });
  const drawn = vi.fn();
  show(
    <QuorviLanguageProvider>
      <Profiler id="layout" onRender={drawn}>
        <MainLayout />
      </Profiler>
    </QuorviLanguageProvider>,
  );
  drawn.mockClear();

  const sale = { id: "sale", storeId: "shop", total: 5_000 };
  for (const name of ["sales", "inventory", "orders"] as const) act(() => mergeRowsIntoState(name, [sale]));
  expect(drawn).not.toHaveBeenCalled();

  act(() => mergeRowsIntoState("discount_requests", [{ id: "discount", storeId: "shop", status: "pending" }]));
  expect(drawn).toHaveBeenCalled();
});
