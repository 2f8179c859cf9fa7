import ExpoModulesCore

/// Tells the application which server it belongs to and which version is installed.
public class RuntimeConfigModule: Module {
  public func definition() -> ModuleDefinition {
    Name("RuntimeConfigModule")

    Constant("values") { readValues() }
  }
}

private func readValues() -> [String: Any] {
  let info = Bundle.main.infoDictionary ?? [:]
  var values = info["RuntimeConfig"] as? [String: Any] ?? [:]
  values["appVersion"] = info["CFBundleShortVersionString"]
  values["versionCode"] = info["CFBundleVersion"]
  values["applicationId"] = Bundle.main.bundleIdentifier
  return values
}
