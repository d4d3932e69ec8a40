/*
 * Checks the save bar for changes that are made outside the form. The props stay false throughout,
 * so only the premium flag can switch the text, the button and the update-block attribute, and
 * clearing it has to undo all three.
 */
import { act } from "react";
import { expect, test } from "vitest";
import { notifyPremiumSettingsDirty } from "../../store-settings/unsavedSettings";
import { find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { StoreSettingsSaveBar } from "./StoreSettingsSaveBar";

const show = prepareTestPage();

test("a change of the online store can be saved, and holds back an update, though the form has none", () => {
  show(<StoreSettingsSaveBar hasUnsavedSettings={false} isSaving={false} />);
  const read = () => [
    find("[role=status]").textContent,
    findButton("Guardar cambios").disabled,
    document.querySelector("[data-quorvi-update-block]") !== null,
  ];
  expect(read()).toEqual(["La configuración está guardada.", true, false]);
  // The flag reaches the bar through a hook, not a prop, so act makes React render before the page
  // is read again.
  act(() => notifyPremiumSettingsDirty(true));
  expect(read()).toEqual(["Hay cambios pendientes por guardar.", false, true]);
  act(() => notifyPremiumSettingsDirty(false));
  expect(read()).toEqual(["La configuración está guardada.", true, false]);
});
