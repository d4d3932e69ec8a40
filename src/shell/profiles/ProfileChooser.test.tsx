import { expect, test } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { ProfileChooser } from "./ProfileChooser";

const show = prepareTestPage();
const name = (id: string): TeamProfile => ({ id, name: id, storeId: "s1", role: "sales" });

test("everybody finds their name where it was, whoever was changed last", () => {
  const read = (...ids: string[]) => {
    show(<ProfileChooser profiles={ids.map(name)} getRoleLabel={() => ""} onChoose={() => {}} />);
    return [...document.querySelectorAll("button .font-semibold")].map(({ textContent }) => textContent);
  };
  const inOrder = ["Ana", "Caja 2", "Caja 10", "Óscar", "Pedro"];
  expect(read("Caja 10", "Óscar", "Ana", "Pedro", "Caja 2")).toEqual(inOrder);
  expect(read("Pedro", "Ana", "Caja 2", "Caja 10", "Óscar")).toEqual(inOrder);
});
