import { Component, DestroyRef, computed, inject, input, signal } from '@angular/core';
import { FormField, email, form, maxLength, required, validate } from '@angular/forms/signals';

import { UnsentForms } from '@client/core/forms/unsent-forms';
import { AdminNavigation } from '@client/orgs/admin/admin-navigation';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { ConnectionCommands } from '@client/orgs/org/connections/connection-commands';
import { RiveAnimations } from '@client/ui-kit/animations/rive-animations';
import { RiveComponent } from '@client/ui-kit/animations/rive.component';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { SwitchComponent } from '@client/ui-kit/field/switch.component';
import { Arrow_Left, ExternalConnection_Fill, IconComponent, Send_Fill } from '@client/ui-kit/icons';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';
import { LONGEST_NAME } from '@common/people/field-length-limits';
import { ExternalConnectionGroupsThatCanJoin } from '@common/protocol/org-records';

const EMPTY = {
  recipientEmail: '',
  recipientOrgName: '',
  reasonForConnection: '',
  allowDirectMessages: false,
  allowFileUploads: false,
  allowNicknames: false,
  allowAllMembers: false,
};

/** The page on which an org invites another one by mail, with the terms that it offers. */
@Component({
  selector: 'halvio-create-external-connection',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    FocusOnShowDirective,
    FormField,
    IconComponent,
    InputFieldDirective,
    RiveComponent,
    SwapAnimateComponent,
    SwapDirective,
    SwitchComponent,
  ],
  templateUrl: './create-external-connection.component.html',
  styleUrl: './create-external-connection.component.scss',
})
export class CreateExternalConnectionComponent {
  /** Pixels up to the window's edge, where the scroll bar stands. */
  readonly rightSideBuffer = input.required<number>();

  private readonly commands = inject(ConnectionCommands);
  private readonly navigation = inject(AdminNavigation);
  private readonly lifetime = inject(DestroyRef);
  private readonly unsent = inject(UnsentForms).of<typeof EMPTY>('new-connection');
  protected readonly icons = { Arrow_Left, ExternalConnection_Fill, Send_Fill };
  protected readonly picture = RiveAnimations.connectedHalvioLight;
  protected readonly emailErrors = { email: 'Please enter a valid email' };

  protected readonly view = signal<'entering-data' | 'success'>('entering-data');
  private readonly values = signal(this.unsent.values ?? EMPTY);
  protected readonly fields = form(this.values, (path) => {
    required(path.recipientEmail);
    email(path.recipientEmail);
    maxLength(path.recipientOrgName, LONGEST_NAME);
    validate(path.recipientOrgName, ({ value }) => (value().trim() ? undefined : { kind: 'required' }));
  });
  private readonly sent = signal<typeof EMPTY>(EMPTY);
  /** Whether the invitation can be sent. After an attempt it has to be changed first. */
  protected readonly canSend = computed(() => this.fields().valid() && this.values() !== this.sent());
  protected readonly isSending = signal(false);

  constructor() {
    this.lifetime.onDestroy(() => this.keep(this.view() === 'entering-data' && !this.isSending()));
  }

  protected async handleSend(): Promise<void> {
    if (!this.canSend()) {
      return;
    }
    const { allowAllMembers, ...connection } = this.values();
    const { Everyone, SpecificUsers } = ExternalConnectionGroupsThatCanJoin;
    this.sent.set(this.values());
    this.isSending.set(true);
    try {
      await this.commands.createExternalConnection({
        ...connection,
        groupsThatCanJoin: allowAllMembers ? Everyone : SpecificUsers,
      });
      this.view.set('success');
    } catch {
      // A toast has told of the failure, and everything typed stays.
      this.keep(this.lifetime.destroyed);
    } finally {
      this.isSending.set(false);
    }
  }

  protected resetCreateConnection(): void {
    this.fields().reset(EMPTY);
    this.sent.set(this.values());
    this.view.set('entering-data');
  }

  protected goBack(): void {
    this.resetCreateConnection();
    this.navigation.goTo(AdminNavAliases.ExternalConnections);
  }

  private keep(isUnsent: boolean): void {
    this.unsent.values = isUnsent ? this.values() : undefined;
  }
}
