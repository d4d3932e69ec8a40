import { giveWayAfterEmptyStart } from "../buildStart";
import { paintStartupShell } from "../startupShell";
import { opensStaffApplication } from "./pageChoices";
import { readAddress } from "./readAddress";

if (opensStaffApplication(readAddress())) {
  paintStartupShell("Abriendo tu negocio...");
  giveWayAfterEmptyStart();
}
