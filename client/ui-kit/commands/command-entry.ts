import { Injector, Signal, computed, inject, runInInjectionContext } from '@angular/core';

import { FeatureEntry } from '@client/core/features/features';
import { shownEntries } from '@client/core/features/shown-entries';
import { ShortcutId } from '@common/shortcuts/shortcuts';

import { Icon } from '../icons/icon';

/**
 * Something that can be done with a subject: a message, a chat, or nothing in particular. Its functions run
 * where it shows, so `inject` works in them and signals that they read are followed.
 */
export interface CommandEntry<Subject = void> extends FeatureEntry {
  readonly name: string;
  readonly icon: Icon;
  readonly isShown?: (subject: Subject) => boolean;
  /** Whether what the command has opened is still open. */
  readonly isActive?: (subject: Subject) => boolean;
  readonly badge?: (subject: Subject) => number | undefined;
  readonly badgeColor?: (subject: Subject) => 'Critical' | 'Warning';
  /** Its keys, which the tooltip names. */
  readonly shortcut?: ShortcutId;
  readonly run: (subject: Subject) => void;
}

/** A command that has been applied to its subject, ready for a template. */
export interface ShownCommand extends Pick<CommandEntry, 'order' | 'name' | 'icon' | 'shortcut'> {
  readonly isActive: boolean | undefined;
  readonly badge: number | undefined;
  readonly badgeColor: 'Critical' | 'Warning' | undefined;
  readonly run: () => void;
}

/** The commands that are available for the subject. Use it in a field of the component that shows them. */
export function shownCommands<Subject = void>(
  commands: Signal<readonly CommandEntry<Subject>[]>,
  subject: () => Subject,
): Signal<readonly ShownCommand[]> {
  const injector = inject(Injector);
  const shown = shownEntries(commands, subject);
  return computed(() => {
    const current = subject();
    return runInInjectionContext(injector, () =>
      shown().map(({ order, name, icon, shortcut, isActive, badge, badgeColor, run }) => ({
        order,
        name,
        icon,
        shortcut,
        isActive: isActive?.(current),
        badge: badge?.(current) || undefined,
        badgeColor: badgeColor?.(current),
        run: () => runInInjectionContext(injector, () => run(current)),
      })),
    );
  });
}
