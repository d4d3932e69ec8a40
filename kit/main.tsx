import "../src/ui/theme.css";
import { lazy, StrictMode, Suspense } from "react";
import { createRoot } from "react-dom/client";
import { QuorviLanguageProvider } from "../src/core/preferences/QuorviLanguageProvider";
import { BackLayerProvider } from "../src/ui/backLayer/BackLayerProvider";
import { KitPage } from "./KitPage";

/** Components in all their states, from `src/ui` and the business, for whoever changes one. It is no part of the deployed site. */
const root = document.getElementById("root");
if (!root) throw new Error("root-element-missing");
const OnlineStore = lazy(async () => ({ default: (await import("./onlineStore")).OnlineStore }));
const showsStore = new URLSearchParams(location.search).has("tienda");
createRoot(root).render(
  <StrictMode>
    <QuorviLanguageProvider>
      <BackLayerProvider>
        <Suspense>{showsStore ? <OnlineStore /> : <KitPage />}</Suspense>
      </BackLayerProvider>
    </QuorviLanguageProvider>
  </StrictMode>,
);
