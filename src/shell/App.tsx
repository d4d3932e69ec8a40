import "../ui/theme.css";
import { BackLayerProvider } from "../ui/backLayer/BackLayerProvider";
import { useSecondTapGuard } from "../ui/gestures/useSecondTapGuard";
import { loadBuyersPage } from "./buyersPages";
import { resolveAppRouteKind } from "./routeKind";

/**
 * The application's root. Its code comes together with that of the page that the address shows, and no other: buyers
 * never load the shop's application, and the start-up screen stays until there is something to see.
 */
const routeKind = resolveAppRouteKind(location);
const { default: Page } = await (routeKind ? loadBuyersPage(routeKind) : import("./AppShell"));

/** The entry needs it together with the page: another file would be another wait on a slow line. */
export { mountApplication } from "../core/startup/mountApplication";

export default function App() {
  useSecondTapGuard();
  return (
    <BackLayerProvider>
      <Page />
    </BackLayerProvider>
  );
}
