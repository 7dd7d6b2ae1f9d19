/** A card that the service wants a person to see once. Whatever else the record holds goes back with its dismissal. */
export interface AppAlert {
  readonly alertType: 'Onboarding' | 'AppFeature';
  readonly appFeatureId?: string;
}
