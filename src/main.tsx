/*
 * Starts the application by mounting AppShell in strict mode, and throws when the host element is
 * absent.
 */
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import AppShell from "./shell/AppShell";
import "./ui/theme.css";

const root = document.getElementById("root");
if (!root) throw new Error("root-element-missing");

createRoot(root).render(
  <StrictMode>
    <AppShell />
  </StrictMode>,
);
