import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { Application } from "./shell/Application";
import "./ui/theme.css";

const root = document.getElementById("root");
if (!root) throw new Error("root-element-missing");

createRoot(root).render(
  <StrictMode>
    <Application />
  </StrictMode>,
);
