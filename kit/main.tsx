import "../src/ui/theme.css";
import { lazy, StrictMode, Suspense } from "react";
import { createRoot } from "react-dom/client";
import { QuorviLanguageProvider } from "../src/core/preferences/QuorviLanguageProvider";
import { BackLayerProvider } from "../src/ui/backLayer/BackLayerProvider";
import { KitPage } from "./KitPage";

/**
 * Shows components from `src/ui` and the business folders in all their states, for developers who change them. It isn't
 * part of the deployed site.
 */
const root = document.getElementById("root");
if (!root) throw new Error("root-element-missing");
const OnlineStore = lazy(async () => ({ default: (await import("./onlineStore")).OnlineStore }));
const StoreDesigner = lazy(async () => ({ default: (await import("./storeDesigner")).StoreDesigner }));
const Chat = lazy(async () => ({ default: (await import("./chat")).Chat }));
const options = new URLSearchParams(location.search);
const pages = { tienda: OnlineStore, disenador: StoreDesigner, chat: Chat };
const Shown = Object.entries(pages).find(([name]) => options.has(name))?.[1] ?? KitPage;
createRoot(root).render(
  <StrictMode>
    <QuorviLanguageProvider>
      <BackLayerProvider>
        <Suspense>
          <Shown />
        </Suspense>
      </BackLayerProvider>
    </QuorviLanguageProvider>
  </StrictMode>,
);
