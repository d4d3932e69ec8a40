/*
 * Tests that choosing a rotation rhythm saves it at once, and that a failed save is reported
 * without losing the choice. The cloud write is mocked, so the test decides when it fails.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { CredentialRotation } from "./CredentialRotation";

/**
 * Hoisted because `vi.mock` is moved above the imports, and its factory needs this object by then.
 */
const cloud = vi.hoisted(() => ({ updateNow: vi.fn(async () => {}) }));
vi.mock("../../core/backend/writeNow", () => cloud);
vi.mock("../../core/backend/accountPaths", () => ({ accountDoc: (...path: string[]) => path.join("/") }));

const show = prepareTestPage();

test("a new rhythm holds at once; one that can't be saved is told, and stays chosen for another try", async () => {
  const told: string[] = [];
  const onStoreSaved = vi.fn();
  // "weekly" isn't a rhythm on offer, so the select is expected to start at "Nunca".
  const store = { id: "s1", profileCredentialRotationPolicy: "weekly" };
  show(<CredentialRotation store={store} onStoreSaved={onStoreSaved} showNotification={(text) => told.push(text)} />);
  const choose = async (before: string, next: string) => {
    click(findButton(`Rotación de clave: ${before}`));
    click(findButton(next));
    // Lets the pending save and the state updates after it finish.
    await act(async () => {});
  };

  cloud.updateNow.mockRejectedValueOnce(new Error("permission-denied"));
  await choose("Nunca", "Mensual");
  expect(onStoreSaved).not.toHaveBeenCalled();

  // Finding the button under "Mensual" proves that the failed choice is still displayed.
  await choose("Mensual", "Anual");
  const changes = { profileCredentialRotationPolicy: "annual", updatedAt: expect.any(String) };
  expect(cloud.updateNow).toHaveBeenLastCalledWith("stores/s1", changes);
  expect(onStoreSaved).toHaveBeenCalledWith("s1", changes);
  expect(told).toEqual(["No se pudo guardar la rotacion de clave", "Rotacion de clave actualizada"]);
});
