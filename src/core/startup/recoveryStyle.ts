/**
 * The look of the recovery screen, which must also appear when no style sheet arrived. It follows the theme where there
 * is one, and the page's boot colours otherwise.
 */
export const RECOVERY_STYLE = `
.quorvi-recovery {
  --ground: var(--app-bg, #fff); --card: var(--app-surface, #fff); --ink: var(--app-text, #111827);
  --quiet: var(--app-muted, #6b7280); --edge: var(--app-border, #e5e7eb);
  --warn: var(--tone-warn, #b45309); --bad: var(--tone-bad, #b91c1c);
  position: fixed; inset: 0; box-sizing: border-box; overflow: auto; display: grid; place-items: center; padding: 16px;
  background: var(--ground); color: var(--ink);
  font: 14px/20px system-ui, -apple-system, "Segoe UI", Roboto, "Helvetica Neue", Arial, sans-serif;
}
html[data-quorvi-boot-theme="dark"] .quorvi-recovery {
  --ground: #000; --card: #121214; --ink: #f8fafc; --quiet: #a1a1aa; --edge: #27272a; --warn: #fbbf24; --bad: #f87171;
}
.quorvi-recovery__card {
  box-sizing: border-box; width: 100%; max-width: 384px; padding: 24px;
  background: var(--card); border: 1px solid var(--edge); border-radius: 12px;
}
.quorvi-recovery h1 { margin: 0 0 8px; font-size: 20px; line-height: 28px; font-weight: 600; text-wrap: balance; }
.quorvi-recovery p { margin: 0; color: var(--quiet); }
.quorvi-recovery__actions { display: flex; flex-direction: column; gap: 8px; margin-top: 20px; }
.quorvi-recovery__actions p { text-align: center; }
.quorvi-recovery [hidden] { display: none; }
.quorvi-recovery button {
  display: flex; align-items: center; justify-content: center; gap: 8px; min-height: 44px; padding: 8px 16px;
  border: 1px solid var(--edge); border-radius: 8px; background: none; color: inherit; font: inherit; font-weight: 500;
  cursor: pointer;
}
.quorvi-recovery button:disabled { opacity: 0.5; cursor: default; }
.quorvi-recovery button:focus-visible { outline: 2px solid var(--ink); outline-offset: 2px; }
.quorvi-recovery .quorvi-recovery__primary { background: var(--ink); border-color: var(--ink); color: var(--card); }
.quorvi-recovery .quorvi-recovery__warn { color: var(--warn); }
.quorvi-recovery .quorvi-recovery__bad { color: var(--bad); }
.quorvi-recovery__spinner {
  width: 14px; height: 14px; border: 2px solid currentColor; border-right-color: transparent; border-radius: 50%;
  animation: quorvi-recovery-turn 0.8s linear infinite;
}
@keyframes quorvi-recovery-turn { to { transform: rotate(1turn); } }
@media (prefers-reduced-motion: reduce) { .quorvi-recovery__spinner { animation: none; } }
`;
