-- The settings of tools/sign_in_provider, which replaces FOLDER and PORT.
INSERT INTO g_plugin_module_instance (gpmi_module, gpmi_name, gpmi_parameters) VALUES ('oidc', 'oidc', json_object(
    'iss', 'http://127.0.0.1:PORT/api/oidc',
    'jwt-type', 'rsa', 'jwt-key-size', '256',
    'key', CAST(readfile('FOLDER/key.pem') AS TEXT), 'cert', CAST(readfile('FOLDER/public.pem') AS TEXT),
    'jwks-show', json('true'),
    'auth-type-code-enabled', json('true'), 'code-duration', 60,
    'pkce-allowed', json('true'), 'pkce-required', json('true'),
    'access-token-duration', 3600, 'refresh-token-duration', 3600,
    'allowed-scope', json('["openid", "email", "profile"]'),
    'name-claim', 'mandatory', 'email-claim', 'mandatory'));
INSERT INTO g_client (gc_client_id, gc_name, gc_confidential) VALUES ('vantorel', 'Vantorel', 0);
INSERT INTO g_client_property (gc_id, gcp_name, gcp_value) VALUES (1, 'authorization_type', 'code');
INSERT INTO g_scope (gs_name, gs_password_required) VALUES ('email', 0), ('profile', 0);
INSERT INTO g_user_scope (gus_name) VALUES ('openid'), ('email'), ('profile');

-- The administrator's password is known, so the accounts take it over and the administrator goes.
INSERT INTO g_user (gu_username, gu_name, gu_email) VALUES ('ann', 'Ann', 'ann@example.com'), ('ben', 'Ben', 'ben@example.com');
INSERT INTO g_user_password (gu_id, guw_password)
    SELECT g_user.gu_id, guw_password FROM g_user, g_user_password WHERE gu_username != 'admin';
DELETE FROM g_user WHERE gu_username = 'admin';
INSERT INTO g_user_scope_user (gu_id, gus_id) SELECT gu_id, gus_id FROM g_user, g_user_scope WHERE gus_name != 'g_admin';
INSERT INTO g_client_user_scope (gs_id, gcus_username, gcus_client_id)
    SELECT gs_id, gu_username, 'vantorel' FROM g_scope, g_user WHERE gs_name IN ('openid', 'email', 'profile');
