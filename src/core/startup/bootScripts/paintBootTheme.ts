/*
 * Chooses the ground of the first frame from the address and the theme stored on the device, then
 * sets it as style properties, a colour scheme and a data mark on the root element.
 */
import { readStored } from "../../runtime/deviceStorage";
import { chooseBootTheme } from "./pageChoices";
import { readAddress } from "./readAddress";

const { background, isDark } = chooseBootTheme(readAddress(), readStored("quorvi-boot-theme-v1"));
const { dataset, style } = document.documentElement;
style.setProperty("--quorvi-boot-bg", background);
style.setProperty("--app-theme-color", background);
style.colorScheme = isDark ? "dark" : "light";
dataset.quorviBootTheme = isDark ? "dark" : "light";
// A page without this tag is left as it is.
document.querySelector('meta[name="theme-color"]')?.setAttribute("content", background);
