/*
 * Lays out samples of the basic controls in three columns of titled sheets, from dialog and menu
 * to buttons and badges. Parts that need state are components of their own, so that each keeps it
 * to itself, and they report what was done through the `log` callback handed down from the page.
 * The menu's entries come from one function that serves both the menu on the page and the one
 * inside the dialog. One of its entries opens a form, which closes the menu by itself once it has
 * reported.
 */
import { Building2, Check, Columns3, GitCompareArrows, Lock, RefreshCw, Settings, ShieldQuestion } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AccountChip } from '../../src/renderer/components/account-chip/AccountChip.tsx';
import { HoverCard } from '../../src/renderer/components/HoverCard.tsx';
import { Menu, type MenuEntry, MenuRoot, useMenuClose } from '../../src/renderer/components/menu/Menu.tsx';
import { OptionPicker } from '../../src/renderer/components/OptionPicker.tsx';
import { PlaceholderBars } from '../../src/renderer/components/PlaceholderBars.tsx';
import { ScopeChip } from '../../src/renderer/components/ScopeChip.tsx';
import { statusMeta, TONE_CLASS } from '../../src/renderer/components/status-meta.ts';
import { Badge } from '../../src/renderer/components/ui/Badge.tsx';
import { Button } from '../../src/renderer/components/ui/Button.tsx';
import { Checkbox } from '../../src/renderer/components/ui/Checkbox.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../src/renderer/components/ui/Dialog.tsx';
import { Field } from '../../src/renderer/components/ui/Field.tsx';
import { Input } from '../../src/renderer/components/ui/Input.tsx';
import { Notice } from '../../src/renderer/components/ui/Notice.tsx';
import { Panel } from '../../src/renderer/components/ui/Panel.tsx';
import { Select } from '../../src/renderer/components/ui/Select.tsx';
import { SwitchRow } from '../../src/renderer/components/ui/Switch.tsx';
import { ViewState } from '../../src/renderer/components/ui/ViewState.tsx';

export function Sheet({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="gallery-sheet">
      <h2 className="vr-overline">{title}</h2>
      {children}
    </section>
  );
}

export function Controls({ log }: { log: (event: string) => void }) {
  // Needed for the status names alone, which come as translation keys. The other texts written in
  // this component are fixed English and stay so in any language.
  const { t } = useTranslation();
  return (
    <>
      <div className="gallery-column">
        <Sheet title="Dialog">
          <div className="gallery-row">
            <PortDialog log={log} />
          </div>
        </Sheet>
        <Sheet title="Fields">
          <Fields log={log} />
        </Sheet>
        <Sheet title="Pickers">
          <Pickers log={log} />
        </Sheet>
      </div>
      <div className="gallery-column">
        <Sheet title="Menu">
          <div className="gallery-row">
            <MenuRoot trigger={<Button variant="outline">Actions</Button>}>
              <Menu items={menuItems(log)} />
            </MenuRoot>
          </div>
        </Sheet>
        <Sheet title="Lists Without Rows">
          <Panel padding="none">
            <ViewState kind="loading">Loading…</ViewState>
            <ViewState kind="empty">No row matches this filter.</ViewState>
            <ViewState kind="error">Search failed: connection refused</ViewState>
          </Panel>
        </Sheet>
        <Sheet title="Scope and Account">
          <div className="gallery-side">
            <ScopeChip
              to="/"
              label="Active Profile"
              hint="Choose or create one"
              name="Customer Master"
              detail={{ value: 'person', status: 'ready' }}
            />
            <ScopeChip to="/" label="No Profile" hint="Choose or create one" />
            <div className="gallery-row">
              {['ready', 'starting', 'failed', 'idle'].map((status) => {
                // A status is only a word; this lookup turns it into a tone, a class for the dot
                // and a key for the label. The tone in turn picks the class of the surrounding
                // element from `TONE_CLASS`. The word is also the React key, so the list must not
                // name one twice.
                const { tone, dotClass, labelKey } = statusMeta(status);
                return (
                  <span key={status} className={`gallery-row ${TONE_CLASS[tone]}`}>
                    <i className={dotClass} />
                    {t(labelKey)}
                  </span>
                );
              })}
            </div>
            <AccountChip />
          </div>
        </Sheet>
        <Sheet title="Unknown Content">
          <PlaceholderBars />
        </Sheet>
        <Sheet title="Notice">
          <Notice title="Installation capacity full.">
            All 100,000 records are in use across your profiles. Remove a dataset or request more quota before
            importing.
          </Notice>
        </Sheet>
      </div>
      <div className="gallery-column">
        <Sheet title="Buttons">
          <Panel padding="compact">
            <div className="gallery-column">
              <div className="gallery-row">
                <Button>Create Profile</Button>
                <Button variant="outline">Cancel</Button>
                <Button variant="ghost">Discard</Button>
              </div>
              <div className="gallery-row">
                <Button disabled>Disabled</Button>
                <Button size="lg" variant="secondary">
                  Large
                </Button>
                <Button size="icon" variant="outline" aria-label="Settings">
                  <Settings />
                </Button>
              </div>
              <div className="gallery-row">
                <Button size="sm" variant="outline">
                  <Columns3 />
                  Columns
                </Button>
                <Button size="sm" variant="outline" aria-expanded>
                  Open
                </Button>
                <Button size="sm" variant="ghost">
                  Copy
                </Button>
                <Button size="sm" variant="link">
                  View
                </Button>
              </div>
            </div>
          </Panel>
        </Sheet>
        <Sheet title="Badges">
          <Panel padding="compact">
            <div className="gallery-row">
              <Badge variant="outline">Local</Badge>
              <Badge variant="success">
                <Check />
                Active
              </Badge>
              <Badge variant="warning">
                <Lock />
                Held
              </Badge>
              <Badge variant="info">New</Badge>
              <Badge variant="brand">Failed</Badge>
              <Badge variant="destructive">Deleted</Badge>
              <Badge>Default</Badge>
              <Badge variant="secondary">3 hidden</Badge>
              <Badge variant="mono">4017</Badge>
            </div>
          </Panel>
        </Sheet>
        <Sheet title="Hover cards">
          <div className="gallery-row">
            <HoverCard content="The rest of the list.">
              <Button size="sm" variant="ghost">
                Plain card
              </Button>
            </HoverCard>
            <HoverCard interactive content={<Button size="sm">Inside</Button>}>
              <Button size="sm" variant="ghost">
                Interactive card
              </Button>
            </HoverCard>
          </div>
        </Sheet>
      </div>
    </>
  );
}

/**
 * A plain function and not a component, so it cannot use hooks; whatever needs them has to be a
 * component inside an entry, as `TemplateForm` is. Each call builds new entries around the given
 * `log`, which lets two menus use them independently.
 */
function menuItems(log: (event: string) => void): MenuEntry[] {
  // The four entries cover different cases: a direct action, a submenu with further entries, a
  // submenu that holds a form, and an entry that is disabled. A submenu is given as an element,
  // which is why a form can stand where a menu would.
  return [
    {
      icon: RefreshCw,
      label: 'Refresh Entity',
      hint: 'Read this entity again and redraw the page.',
      // Wrapped in a function so that the event is logged on selection; a direct call would log
      // while the menu is being built.
      onSelect: () => log('refresh'),
    },
    {
      icon: GitCompareArrows,
      label: 'Compare With',
      hint: 'Put this entity side by side with another one.',
      submenu: (
        <Menu
          items={[
            { icon: Building2, label: 'Nordhaf Trading', hint: '12 records', onSelect: () => log('compare Nordhaf') },
            { icon: Building2, label: 'Valsgård', hint: '3 records', onSelect: () => log('compare Valsgård') },
          ]}
        />
      ),
    },
    {
      icon: ShieldQuestion,
      label: 'Save Mapping',
      hint: 'Stores seven fields.',
      submenu: <TemplateForm log={log} />,
    },
    {
      icon: Settings,
      label: 'Field Mapping',
      hint: 'Choose which fields label this entity and make up its golden record.',
      disabled: true,
      // The entry is disabled, so `mapping` in the log would mean that it could be chosen all the
      // same.
      onSelect: () => log('mapping'),
    },
  ];
}

/**
 * Stands in the submenu of Save Mapping. Being a component of its own, it can call hooks there,
 * and its name field redraws without the entries being built again.
 */
function TemplateForm({ log }: { log: (event: string) => void }) {
  // Gives the function that closes the menu around this form, so the form has to be rendered
  // inside one.
  const close = useMenuClose();
  // The input is controlled: what is typed shows up only because each change is written back here.
  // The text belongs to this mount, so the form starts blank whenever it is mounted anew.
  const [name, setName] = useState('');
  return (
    <div className="gallery-row">
      <Input aria-label="Template Name" value={name} onChange={(event) => setName(event.target.value)} />
      <Button
        size="sm"
        onClick={() => {
          // Reports the name as it stands at the click: after typing `Sales` the log gets `save
          // Sales`.
          log(`save ${name}`);
          // This button is an ordinary one and not a menu entry, so the form has to ask for the
          // closing itself.
          close();
        }}
      >
        Save
      </Button>
    </div>
  );
}

/**
 * The dialog can be closed in two ways. Its own requests pass through `onOpenChange` and are
 * logged, while Cancel and Use a Different Port set the state directly and log nothing themselves.
 * Retry does the reverse: it logs `retry` and leaves the dialog open.
 */
function PortDialog({ log }: { log: (event: string) => void }) {
  // The single source for whether the dialog shows; the opening button, the dialog's own requests
  // and two of the footer's buttons all write to it.
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button variant="outline" onClick={() => setOpen(true)}>
        Open Dialog
      </Button>
      <Dialog
        open={open}
        onOpenChange={(next) => {
          // `next` is the state that the dialog asks for, so a request to close is logged as
          // `dialog false`.
          log(`dialog ${next}`);
          // Follows the request. Since `open` is passed in from the state, the dialog would stay
          // as it is without this.
          setOpen(next);
        }}
      >
        <DialogContent>
          <DialogHeader>
            <DialogTitle>Port Already in Use</DialogTitle>
          </DialogHeader>
          <DialogBody>
            <p className="gallery-muted">
              Another application is using port 4017, hence the active Vandrel profile couldn't start. You can switch
              Vandrel to a different free port, or wait for the other application to release the port and try again.
            </p>
            <MenuRoot
              trigger={
                <Button variant="outline" size="sm">
                  Dialog Menu
                </Button>
              }
            >
              <Menu items={menuItems(log)} />
            </MenuRoot>
          </DialogBody>
          <DialogFooter>
            <Button variant="outline" onClick={() => setOpen(false)}>
              Cancel
            </Button>
            <Button variant="outline" onClick={() => log('retry')}>
              Retry
            </Button>
            <Button onClick={() => setOpen(false)}>Use a Different Port</Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </>
  );
}

/**
 * Apart from the switch, these controls keep their own values: the inputs and the ticked box only
 * get a default, and the select is given no value, so it starts with its first option, English. Of
 * them only the select reports, with the option's value, as in `language de`. The error below Port
 * is fixed text and stays whatever is typed there.
 */
function Fields({ log }: { log: (event: string) => void }) {
  // The switch is controlled, unlike its neighbours: a click flips this value, and `checked`
  // brings it back to the row. Nothing else reads it, so the page itself hides nothing.
  const [autoHide, setAutoHide] = useState(true);
  return (
    <Panel padding="compact">
      <div className="gallery-column">
        <div className="gallery-pair">
          <Field label="Name">
            <Input defaultValue="Loyalty Sandbox" />
          </Field>
          <Field label="Language">
            <Select onChange={(event) => log(`language ${event.target.value}`)}>
              <option value="en">English</option>
              <option value="de">Deutsch</option>
            </Select>
          </Field>
          <Field label="Port" error="Enter a port between 1024 and 65535, or leave empty.">
            <Input defaultValue="80" />
          </Field>
          <Field label="Endpoint">
            <Input disabled placeholder="http://localhost:4021" />
          </Field>
        </div>
        <SwitchRow
          label="Auto-Hide UI"
          description="Hide the sidebar and status bar. Reveal them by hovering the window edges."
          checked={autoHide}
          onClick={() => setAutoHide(!autoHide)}
        />
        <div className="gallery-row">
          <Checkbox aria-label="Ticked" defaultChecked />
          <Checkbox aria-label="Unticked" />
        </div>
      </div>
    </Panel>
  );
}

/**
 * Shows one choice in four forms. All pickers share a single state, so choosing Overview in one of
 * them moves the other three as well, including the disabled one, which can only follow.
 */
function Pickers({ log }: { log: (event: string) => void }) {
  // Holds the id of an item and has to start with one from the list below.
  const [view, setView] = useState('detailed');
  // The last item is disabled and its hint says why, so that each form also has to show a choice
  // that cannot be made.
  const items = [
    { id: 'detailed', label: 'Detailed Graph', hint: 'Every record and how it links.' },
    { id: 'overview', label: 'Overview', hint: 'Sources round the entity.' },
    { id: 'map', label: 'Map', hint: 'This entity has no places.', disabled: true },
  ];
  // What all four pickers have in common. It is spread before the other props, so a prop written
  // after it on a single picker wins over the shared one.
  const shared = {
    items,
    value: view,
    // Gets the id and not the item: picking Overview logs `view overview`. The state set
    // afterwards is what makes the pickers show the new choice.
    onChange: (id: string) => {
      log(`view ${id}`);
      setView(id);
    },
  };
  // Each picker adds only what sets it apart: an icon with a heading, a smaller size, the inline
  // variant, or being disabled. The inline one gets its accessible name through `aria-label`.
  return (
    <div className="gallery-row">
      <OptionPicker {...shared} icon={Settings} headLabel="Chart View" title="Change chart view" />
      <OptionPicker {...shared} size="sm" />
      <OptionPicker {...shared} variant="inline" aria-label="Role" />
      <OptionPicker {...shared} disabled />
    </div>
  );
}
