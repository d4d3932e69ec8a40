/*
 * Tests that a blocking overlay keeps Escape and back from a dialog beneath it. The page hands its
 * layer controller out through a variable, so that the test can go back without a button, and one
 * mock counts the dialog's requests to close.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { BackLayerProvider, useBackLayerContext } from "../backLayer/BackLayerProvider";
import type { BackLayerController } from "../backLayer/backLayerController";
import { prepareTestPage } from "../controls/testing/testPage";
import { QuorviModal } from "../modal/QuorviModal";
import { BlockingOverlay } from "./BlockingOverlay";

const show = prepareTestPage();
const close = vi.fn();
let layers: BackLayerController | undefined;

function ImportPage({ isImporting }: { isImporting: boolean }) {
  layers = useBackLayerContext();
  return (
    <>
      {isImporting && <BlockingOverlay label="Importando..." />}
      <QuorviModal isOpen onClose={close} title="Importar" />
    </>
  );
}

const showPage = (isImporting: boolean) =>
  show(
    <BackLayerProvider>
      <ImportPage isImporting={isImporting} />
    </BackLayerProvider>,
  );

async function tryToLeave(): Promise<void> {
  act(() => {
    document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  });
  await act(async () => layers?.closeTopLayer());
}

test("neither Escape nor a press on back reaches what lies beneath before the step is over", async () => {
  // The dialog is open before the overlay appears, so there is already a layer that could be
  // closed.
  showPage(false);
  showPage(true);
  await tryToLeave();
  expect(close).not.toHaveBeenCalled();
  showPage(false);
  await tryToLeave();
  // Once for Escape and once for back: isOpen stays true, so the dialog is still there for the
  // second.
  expect(close).toHaveBeenCalledTimes(2);
});
