/*
 * Keeps a typed settings draft for store s1 and checks that resetAccount takes it away.
 */
import { expect, test } from "vitest";
import { hasUnsavedSettings, type SettingsChanges, useKeptForm } from "../../admin/settings/keptDraft";
import { resetAccount } from "./resetAccount";

test("settings that somebody typed and left go with their account, and hold up no update of the next one's", () => {
  const draft = { storeId: "s1", baseline: { address: "" }, form: { address: "Calle 1" } };
  useKeptForm.setState({ draft: draft as unknown as SettingsChanges });
  // Without this check the last one would also pass for a draft that never counted as unsaved.
  expect(hasUnsavedSettings("s1")).toBe(true);
  resetAccount();
  expect(hasUnsavedSettings("s1")).toBe(false);
});
