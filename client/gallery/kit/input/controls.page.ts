import { Component, inject, signal } from '@angular/core';

import { ButtonComponent, IconCalloutColor } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Bold, IconComponent, Plus, Search, Send_Fill, Settings_Outline } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { LookDirective } from '../../look.directive';
import { SampleDialog } from './sample-dialog';

/** Buttons, loaders, toasts and dialogs in every state. */
@Component({
  selector: 'gallery-controls',
  imports: [ButtonComponent, IconComponent, LoaderComponent, LookDirective],
  templateUrl: './controls.page.html',
  styleUrl: '../../gallery-page.scss',
})
export class ControlsPage {
  private readonly dialogs = inject(DialogService);
  private readonly notifications = inject(NotificationService);

  protected readonly icons = { Bold, Plus, Search, Send_Fill, Settings_Outline };
  protected readonly variants = [
    'vyn-primary',
    'vyn-secondary',
    'vyn-tertiary',
    'vyn-danger',
    'vyn-muted',
    'vyn-outline',
    'vyn-positive',
  ];
  protected readonly sizes = ['x-small', 'small', 'medium', 'large', 'x-large'];
  protected readonly callouts: { color: IconCalloutColor; size?: 'large' | 'x-large' }[] = [
    { color: 'blue' },
    { color: 'green' },
    { color: 'red' },
    { color: 'yellow' },
    { color: 'purple' },
    { color: 'orange' },
    { color: 'pink' },
    { color: 'teal' },
    { color: 'neutral' },
    { color: 'blue', size: 'large' },
    { color: 'blue', size: 'x-large' },
  ];
  protected readonly unread = signal(3);
  protected readonly submits = signal(0);
  protected readonly answer = signal('');

  protected submit(event: Event): void {
    event.preventDefault();
    this.submits.update((count) => count + 1);
  }

  protected succeed(): void {
    this.notifications.showSuccess('Announcement created successfully.');
  }

  protected fail(): void {
    this.notifications.showError('Failed to update status', {
      error: { name: ['The name is taken.'], title: ['The title is too long.'] },
    });
  }

  protected confirm(): void {
    void this.dialogs.confirm(
      {
        title: 'Leave the channel?',
        message: 'You no longer see its messages.\nSomebody has to invite you again.',
        primaryButton: 'Leave',
      },
      () => this.answer.set('yes'),
      () => this.answer.set('no'),
    );
  }

  protected confirmDanger(): void {
    void this.dialogs.confirm(
      { title: 'Delete message', message: 'This can’t be undone.', dangerButton: 'Delete' },
      () => this.answer.set('yes'),
      () => this.answer.set('no'),
    );
  }

  protected alert(): void {
    this.dialogs.alert('Your microphone is muted by the system.', 'No sound', 'Okay');
  }

  protected tellMuch(): void {
    const sentence = 'Everything that has to be true before the release is written down here. ';
    this.notifications.showError('The release notes could not be saved', sentence.repeat(3));
    void this.dialogs.confirm({
      title: 'Do you want to keep the changes to the release notes?',
      message: `${sentence.repeat(20)}\n\n${'unbroken'.repeat(20)}`,
      tertiaryButton: 'Show the changes',
      secondaryButton: 'Go on writing',
      dangerButton: 'Throw them away',
    });
  }

  protected open(kind: 'ordinary' | 'spotlight' | 'BAM' | 'fullPage' | 'preview'): void {
    const data = { title: 'A long name for a dialog that has to end somewhere before the close button' };
    const opened = {
      ordinary: () => this.dialogs.open(SampleDialog, { data: { allowDismiss: true, ...data } }),
      spotlight: () => this.dialogs.openSpotlight(SampleDialog, { data: { ariaLabel: 'Go to' } }),
      BAM: () => this.dialogs.openBAM(SampleDialog, data),
      fullPage: () => this.dialogs.openFullPage(SampleDialog, data),
      preview: () => this.dialogs.openPreview(SampleDialog, data),
    };
    void opened[kind]();
  }
}
