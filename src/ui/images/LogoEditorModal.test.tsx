/*
 * Opens the logo editor above a settings layer and presses back on it, first while busy and then
 * while idle. Both layers report to one shared mock, so its calls tell which of them was closed.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { BackLayerProvider, useBackLayerContext } from "../backLayer/BackLayerProvider";
import type { BackLayerController } from "../backLayer/backLayerController";
import { useBackLayer } from "../backLayer/useBackLayer";
import { prepareTestPage } from "../controls/testing/testPage";
import { LogoEditorModal } from "./LogoEditorModal";

const show = prepareTestPage();
const editor = { src: "data:image/png;base64,AAAA" };
const close = vi.fn((_what: string) => {});
/**
 * The component hands its controller out here, since the test presses back from outside the tree.
 */
let layers: BackLayerController | undefined;

function Settings({ busy }: { busy: boolean }) {
  layers = useBackLayerContext();
  useBackLayer({ id: "settings", priority: 900, isOpen: true, close: () => close("settings") });
  return <LogoEditorModal editor={editor} busy={busy} onCancel={() => close("editor")} onSave={() => {}} />;
}

test("while its picture is at work, a press on back closes neither the editor nor what lies beneath it", async () => {
  for (const busy of [true, false]) {
    show(
      <BackLayerProvider>
        <Settings busy={busy} />
      </BackLayerProvider>,
    );
    await act(async () => layers?.closeTopLayer());
    // The mock isn't cleared between the rounds, so the busy one has to come first: its empty list
    // lets the idle round expect exactly one call.
    expect(close.mock.calls).toEqual(busy ? [] : [["editor"]]);
  }
});
