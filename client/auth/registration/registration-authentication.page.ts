/*
 * Takes a new member from loading through the org and profile steps to the sign-in. The
 * constructor starts the loading, which waits for agreement if there is a token, fetches the
 * registration, fills the profile and pictures from it and then opens the Welcome step. The org
 * and profile forms save through the facade and move on only if that succeeds. The registration
 * signal decides which profile fields show, whether a password is needed and, through advance(),
 * which step comes next.
 */
import { Location } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { FormField, FormRoot, form, maxLength, validate } from '@angular/forms/signals';
import { ActivatedRoute } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { SessionStore } from '@client/core/session/session-store';
import { PasswordStrengthResult } from '@client/core/sign-in/password-strength';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { PictureEdit } from '@client/ui-kit/cropper/picture-edit';
import { PictureSlotComponent } from '@client/ui-kit/cropper/picture-slot.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Channel } from '@client/ui-kit/icons/generated/Channel';
import { Home_Fill } from '@client/ui-kit/icons/generated/Home_Fill';
import { Thread } from '@client/ui-kit/icons/generated/Thread';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { LONGEST_NAME } from '@common/people/field-length-limits';

import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthSubmitComponent } from '../frame/auth-submit.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';
import { SignInByLinkComponent } from '../handed-over-sign-in/sign-in-by-link.component';
import { SignInByLink, hideFromAddress } from '../handed-over-sign-in/sign-in-by-link';
import { MemberLoginComponent } from '../member-login/member-login.component';
import { PasswordCheck } from '../new-password/password-check';
import { PasswordErrorsComponent } from '../new-password/password-errors.component';
import { PROFILE_FIELDS, ProfileField, checkField, messagesOf } from './profile-form';
import { Registration, startRegistration } from './registration-start';
import { RegistrationStep, dotsOf, stepAfter } from './registration-step';
import { ThemeChoiceComponent } from './theme-choice.component';

const CARDS = [
  {
    icon: Home_Fill,
    title: 'A space for everything',
    text: 'A space helps keep your team organized and reduce noise.',
  },
  {
    icon: Channel,
    title: 'Connect with channels',
    text: 'Channels are a dedicated place for teammates to connect & communicate.',
  },
  {
    icon: Thread,
    title: 'Organized conversations',
    text: 'Threads create temporary spaces for topics, keeping discussions clear & organized.',
  },
];

/** The wizard in which new members set themselves up, and founders their org, before they sign in. */
@Component({
  selector: 'halvio-registration-authentication',
  imports: [
    AuthIntroComponent,
    AuthSubmitComponent,
    AuthWrapperComponent,
    ButtonComponent,
    FocusOnShowDirective,
    FormField,
    FormRoot,
    IconComponent,
    InputFieldDirective,
    LoaderComponent,
    MemberLoginComponent,
    PasswordErrorsComponent,
    PictureSlotComponent,
    SignInByLinkComponent,
    ThemeChoiceComponent,
  ],
  templateUrl: './registration-authentication.page.html',
  styleUrls: ['../frame/auth-view.scss', './registration-authentication.page.scss'],
})
export class RegistrationAuthenticationPage {
  private readonly auth = inject(StytchAuthService);
  private readonly facade = inject(AuthFacade);
  private readonly query = inject(ActivatedRoute).snapshot.queryParamMap;

  protected readonly steps = RegistrationStep;
  protected readonly cards = CARDS;
  protected readonly messagesOf = messagesOf;

  protected readonly signIn = new SignInByLink();
  protected readonly step = signal<RegistrationStep>(RegistrationStep.Loading);
  protected readonly error = signal('');
  protected readonly isMailSentAgain = signal(false);
  protected readonly registration = signal<Registration | undefined>(undefined);

  private readonly isOrgRegistered = computed(() => this.registration()?.isOrgRegistered ?? false);
  /**
   * The notice about the mail takes the place of the steps, so no dots show with it.
   */
  protected readonly dots = computed(() =>
    this.isMailSentAgain() ? {} : dotsOf(this.step(), this.isOrgRegistered()),
  );
  /**
   * Until the registration has loaded, the fields that belong to the org are left out too.
   * submitProfile() sends just the fields in this list.
   */
  protected readonly profileFields = computed(() =>
    PROFILE_FIELDS.filter(({ isOfOrg }) => !isOfOrg || this.registration()?.mayEditProfile),
  );

  /**
   * The callbacks read the ids when a picture is stored or removed, because this field is set up
   * before start() has loaded anything.
   */
  protected readonly logo = new PictureEdit({
    upload: (image) => this.facade.uploadOrgAvatar(this.facade.currentOrgId() ?? '', image, false),
    remove: () => this.facade.removeOrgLogo(this.facade.currentOrgId() ?? ''),
  });
  protected readonly avatar = new PictureEdit({
    upload: (image) => this.facade.uploadUserAvatar(this.facade.currentUserId() ?? '', image),
    remove: () => this.facade.removeUserAvatar(this.facade.currentUserId() ?? ''),
  });

  protected readonly orgForm = form(
    signal({ name: '' }),
    ({ name }) => {
      maxLength(name, LONGEST_NAME);
      // A name of only spaces counts as missing, since submitOrg() sends the trimmed name.
      validate(name, ({ value }) => (value().trim() ? null : { kind: 'required' }));
    },
    { submission: { action: () => this.submitOrg() } },
  );

  private readonly profile = signal<Record<ProfileField, string>>({
    firstName: '',
    lastName: '',
    nickname: '',
    jobTitle: '',
    location: '',
  });
  /**
   * Kept apart from the profile because PasswordCheck recognizes an entry by its identity. In one
   * shared object, a change of the nickname would make a new entry and void the verdict on the
   * password.
   */
  private readonly password = signal({ password: '' });
  /**
   * Has to be created in a field initializer or the constructor, since PasswordCheck calls
   * inject(), and after `password`, which it reads.
   */
  protected readonly passwordCheck = new PasswordCheck(this.password, (entry) => this.judge(entry.password));
  protected readonly profileForm = form(
    this.profile,
    (path) => PROFILE_FIELDS.forEach((field) => checkField(path[field.key], field)),
    { submission: { action: () => this.submitProfile() } },
  );
  /**
   * Stays invalid from each change until that very entry has been approved. If the registration
   * doesn't allow a password, the form is valid without one.
   */
  protected readonly passwordForm = form(this.password, (entry) =>
    validate(entry, () =>
      this.passwordCheck.isValid() || !this.registration()?.allowsPassword ? null : { kind: 'strength' },
    ),
  );

  constructor() {
    // Coming from discovery, the context that the service holds is left alone. Otherwise it is
    // replaced by a plain browser sign-in that leads to the start page.
    if (this.query.get('from_discovery') !== 'true') {
      this.auth.registerAuthContext({
        isElectronAuth: false,
        nextRoute: '/',
        prNumber: this.query.get('pr_number') ?? '',
        electronProtocol: '',
      });
    }
    hideFromAddress(inject(Location), 'token');
    // The store is injected here because inject() would fail after the first await in start().
    void this.start(inject(SessionStore));
  }

  /** Goes on from a step once, even if its button is pressed again before the next one shows. */
  protected advance(from: RegistrationStep): void {
    // On a double press the second call still names the old step, finds that the wizard has moved
    // and does nothing. Without the comparison it would skip a step.
    if (this.step() === from) {
      this.step.set(stepAfter(from, this.isOrgRegistered()));
    }
  }

  private async start(session: SessionStore): Promise<void> {
    // Without a token in the address there is nothing to agree to, and the loading goes straight
    // on.
    if (this.query.get('token')) {
      await this.signIn.agreed();
    }
    // The stored session stays until the new member really signs in.
    session.beginAnew();
    try {
      const registration = await startRegistration(this.auth, this.query);
      const { firstName, lastName, nickname, jobTitle, location, photoUrl, photoVersion } = registration.user;
      // The form fields need strings, so values that the service doesn't have become empty texts.
      this.profile.set({
        firstName: firstName ?? '',
        lastName: lastName ?? '',
        nickname: nickname ?? '',
        jobTitle: jobTitle ?? '',
        location: location ?? '',
      });
      // The version makes the address differ after each new upload, so that the browser doesn't
      // show an old picture from its cache. Without a photo the empty value is passed on, instead
      // of an address that begins with "undefined".
      this.avatar.show(photoUrl && `${photoUrl}?version=${photoVersion}`);
      // The logo that founders may have uploaded before a reload.
      const { organization_logo_url: logoUrl, trusted_metadata } = registration.organization;
      this.logo.show(logoUrl && `${logoUrl}?version=${trusted_metadata.logo_version}`);
      // Set in the same turn as the step, so that Welcome doesn't show without its registration.
      this.registration.set(registration);
      this.step.set(RegistrationStep.Welcome);
    } catch (error) {
      // The step is set last in the try block, so after a failure the wizard stays at Loading with
      // this text.
      this.error.set((error as Error).message);
    }
  }

  private async judge(password: string): Promise<PasswordStrengthResult> {
    // An empty password is answered here without a request. This happens when the text is deleted
    // again, or when the form is sent before anything was typed.
    return password
      ? this.auth.checkPasswordStrength(password, true)
      : { validPassword: false, passwordErrors: [{ label: 'Password is required' }] };
  }

  private async submitOrg(): Promise<void> {
    // Stores a crop that was only kept until now, and would be lost.
    await this.logo.save();
    const { name } = this.orgForm().value();
    // A failure is caught here, so the submission ends normally and the wizard stays at OrgInfo,
    // where the form can be sent again.
    await this.facade.completeOrgRegistration(this.facade.currentOrgId() ?? '', name.trim()).then(
      () => this.advance(RegistrationStep.OrgInfo),
      () => undefined,
    );
  }

  private async submitProfile(): Promise<void> {
    // The submission belongs to profileForm, which knows nothing of passwordForm, so the password
    // has to be checked here. approves() asks at once if the typing pause isn't over yet.
    if (this.registration()?.allowsPassword && !(await this.passwordCheck.approves())) {
      return;
    }
    await this.avatar.save();
    // Hidden fields are left out of the request instead of being sent unchanged. Without
    // mayEditProfile, only firstName, lastName and nickname go along.
    const shown = this.profileFields().map(({ key }) => [key, this.profile()[key].trim()]);
    const { password } = this.password();
    try {
      // Spreading an empty password adds nothing, so the request then has no password key at all.
      await this.facade.completeUserRegistration(
        this.facade.currentUserId() ?? '',
        { ...Object.fromEntries(shown), ...(password && { password }) },
        this.isOrgRegistered(),
      );
      this.advance(RegistrationStep.EnterDetails);
    } catch (error) {
      // Only this one error code brings up the notice about the mail. After another failure the
      // flag is false and the step stays the same.
      this.isMailSentAgain.set(isHttpErrorResponse(error) && error.error === 'SET_PASSWORD_FAILED');
    }
  }
}
