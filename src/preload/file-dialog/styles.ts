/** The dialog's own styles. The tokens reach it from the page, so it wears the page's theme. */
export const STYLES = `
*, ::before, ::after { box-sizing: border-box; margin: 0; }
[hidden] { display: none !important; }
dialog {
  margin: auto; padding: 0; overflow: hidden;
  border: 1px solid var(--vr-border); border-radius: var(--vr-radius-l);
  background: var(--vr-pop); color: var(--vr-fg); box-shadow: var(--vr-shadow-l);
  font: 400 13px/19px var(--vr-font-sans); text-align: left; cursor: default;
  animation: appear var(--vr-dur) var(--vr-ease-out);
}
dialog::backdrop { background: var(--vr-backdrop); }
@keyframes appear { from { opacity: 0; transform: translateY(6px); } }
button, input, select { font: inherit; color: inherit; }
button { padding: 0; border: 0; background: none; text-align: left; }
:focus-visible { outline: 2px solid var(--vr-red-hex); outline-offset: 2px; }
svg { flex: none; width: 16px; height: 16px; fill: none; stroke: currentColor; stroke-width: 2; stroke-linecap: round; stroke-linejoin: round; }
h2 { font: 600 18px/24px var(--vr-font-display); letter-spacing: -.01em; overflow-wrap: anywhere; }
b { font-weight: 600; }
::-webkit-scrollbar { width: 10px; height: 10px; }
::-webkit-scrollbar-thumb { border: 2px solid transparent; border-radius: 5px; background: var(--vr-border-strong) content-box; }

.files { width: min(880px, calc(100vw - 48px)); height: min(620px, calc(100vh - 40px)); max-width: none; max-height: none; }
.files > form { display: flex; flex-direction: column; height: 100%; }
.files header { display: flex; align-items: center; justify-content: space-between; padding: 16px 14px 10px 22px; }

.square { display: grid; place-items: center; flex: none; width: 32px; height: 32px; border-radius: var(--vr-radius-m); color: var(--vr-fg-subtle); transition: background var(--vr-dur-fast); }
.square:hover { background: var(--vr-hover); color: var(--vr-fg); }

.place { display: flex; align-items: center; gap: 8px; padding: 0 22px 12px; }
.place .square { border: 1px solid var(--vr-border); background: var(--vr-surface); color: var(--vr-fg-muted); }
.place .square:hover { background: var(--vr-surface-2); }
.path { flex: 1; min-width: 0; height: 32px; border: 1px solid var(--vr-border); border-radius: var(--vr-radius-m); background: var(--vr-surface); overflow: hidden; }
.path:focus-within:has(input:focus) { border-color: var(--vr-red-hex); box-shadow: var(--vr-ring); }
.path input { width: 100%; height: 30px; padding: 0 10px; border: 0; outline: 0; background: none; }
.trail { display: flex; align-items: center; height: 30px; padding: 0 4px; overflow: hidden; cursor: text; }
.trail button { flex: none; max-width: 220px; height: 24px; padding: 0 6px; border-radius: var(--vr-radius-s); overflow: hidden; text-overflow: ellipsis; white-space: nowrap; color: var(--vr-fg-muted); cursor: default; }
.trail button:hover { background: var(--vr-hover); color: var(--vr-fg); }
.trail button:focus-visible { outline-offset: -2px; }
.trail button[aria-current] { font-weight: 600; color: var(--vr-fg); }
.trail button + button { margin-left: 9px; overflow: visible; position: relative; }
.trail button + button::before { content: "/"; position: absolute; left: -6px; font-weight: 400; color: var(--vr-fg-subtle); }
.trail button:nth-child(2) { margin-left: 0; }
.trail button:nth-child(2)::before { content: none; }

.folders { display: grid; grid-template: minmax(0, 1fr) / 188px minmax(0, 1fr); flex: 1; min-height: 0; border-block: 1px solid var(--vr-border); }
.folders nav { padding: 8px 10px 8px 12px; border-right: 1px solid var(--vr-border); background: var(--vr-side); overflow: auto; }
.folders nav button { display: flex; align-items: center; gap: 10px; width: 100%; height: 34px; padding: 0 10px; margin-bottom: 2px; border-radius: var(--vr-radius-m); font-weight: 500; color: var(--vr-fg-muted); }
.folders nav button span { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.folders nav button:hover { background: var(--vr-hover); }
.folders nav button:focus-visible { outline-offset: -2px; }
.folders nav button[aria-current="true"] { background: var(--vr-red-tint); color: var(--vr-red-text); font-weight: 600; }
.folders section { position: relative; display: flex; flex-direction: column; min-width: 0; background: var(--vr-surface); }

.heads, .row { display: grid; grid-template-columns: minmax(0, 1fr) 92px 172px; align-items: center; }
.heads, .list { scrollbar-gutter: stable; }
.heads { height: 34px; overflow: hidden; padding: 0 18px; border-bottom: 1px solid var(--vr-border-soft); background: var(--vr-surface-2); }
.heads button { display: flex; align-items: center; gap: 5px; font: 600 12px/18px var(--vr-font-sans); color: var(--vr-fg-muted); }
.heads button:hover { color: var(--vr-fg); }
.heads svg { width: 12px; height: 12px; }
.heads .size { justify-content: flex-end; }
.files[data-kind=folder] .heads .size { visibility: hidden; }
.heads .modifiedAt { padding-left: 28px; }
.list { flex: 1; overflow: auto; outline: 0; }
.rows { position: relative; }
.row { position: absolute; left: 0; right: 0; grid-template-columns: 16px minmax(0, 1fr) 92px 172px; column-gap: 0; height: 34px; padding: 0 18px; border-bottom: 1px solid var(--vr-border-soft); white-space: nowrap; }
.row svg { color: var(--vr-fg-subtle); }
.row.is-folder svg { color: var(--vr-fg-muted); fill: var(--vr-hover); }
.row span { overflow: hidden; text-overflow: ellipsis; }
.row .name { padding-left: 10px; }
.row .size, .row .changed { color: var(--vr-fg-muted); font-size: 12px; font-variant-numeric: tabular-nums; }
.row .size { text-align: right; }
.row .changed { padding-left: 28px; }
.row:hover { background: var(--vr-hover); }
.row[aria-selected="true"] { background: color-mix(in srgb, var(--vr-fg) 7%, var(--vr-surface)); font-weight: 500; }
.list:focus-visible .row[aria-selected="true"] { box-shadow: inset 2px 0 var(--vr-red-hex); }
.list:focus-visible:not(:has([aria-selected="true"])) { outline: 2px solid var(--vr-red-hex); outline-offset: -2px; }
.state { position: absolute; inset: 34px 0 0; display: grid; place-items: center; padding: 18px; color: var(--vr-fg-muted); pointer-events: none; }
.state:empty { display: none; }
.state.is-failure { color: var(--vr-red-text); }

label { display: grid; gap: 6px; }
label input[type=text], select { width: 100%; height: 40px; padding: 0 12px; border: 1px solid var(--vr-border); border-radius: var(--vr-radius-m); outline: 0; background: var(--vr-surface); font-size: 14px; }
label input[type=text]:focus, select:focus-visible { border-color: var(--vr-red-hex); box-shadow: var(--vr-ring); }
.file-name { grid-template-columns: auto minmax(0, 1fr); align-items: center; gap: 14px; padding: 14px 22px 0; }
.problem { padding: 10px 22px 0; font-size: 12px; line-height: 18px; color: var(--vr-red-text); overflow-wrap: anywhere; }
.problem:empty { display: none; }
footer { display: flex; align-items: center; justify-content: flex-end; gap: 10px; }
.files footer { padding: 14px 22px 18px; }
.type { position: relative; flex: 0 1 300px; min-width: 0; }
.type svg { position: absolute; right: 12px; top: 13px; color: var(--vr-fg-subtle); pointer-events: none; }
select { appearance: none; height: 42px; padding-right: 34px; text-overflow: ellipsis; font-size: 13px; }
option { background: var(--vr-pop); }
.hidden-files { display: flex; align-items: center; gap: 8px; margin: 0 auto 0 8px; white-space: nowrap; color: var(--vr-fg-muted); }
.hidden-files:first-child { margin-left: 0; }
input[type=checkbox] { appearance: none; display: grid; place-items: center; width: 16px; height: 16px; border: 1px solid var(--vr-border-strong); border-radius: var(--vr-radius-s); background: var(--vr-surface); }
input[type=checkbox]:checked { border-color: var(--vr-red-fill); background: var(--vr-red-fill); }
input[type=checkbox]:checked::after { content: ""; width: 8px; height: 4px; margin-top: -2px; border: solid #fff; border-width: 0 0 1.5px 1.5px; rotate: -45deg; }

.button { display: inline-flex; align-items: center; height: 42px; padding: 0 16px; border: 1px solid transparent; border-radius: var(--vr-radius-m); font-size: 13.5px; font-weight: 600; white-space: nowrap; transition: background var(--vr-dur-fast); }
.button:active { transform: scale(.985); }
.button:disabled { opacity: .5; cursor: not-allowed; }
.outline { border-color: var(--vr-border); background: var(--vr-surface); }
.outline:hover { background: var(--vr-surface-2); }
.primary { background: var(--vr-red-fill); color: #fff; }
.primary:not(:disabled):hover { background: var(--vr-red-fill-hover); }

.question { width: min(440px, calc(100vw - 48px)); }
.question form { display: grid; gap: 12px; padding: 20px 22px 22px; }
.question p { font-size: 14px; line-height: 20px; color: var(--vr-fg-muted); }
.question .problem { padding: 0; font-size: 12px; color: var(--vr-red-text); }
.question footer { padding-top: 8px; }
`;
